"""Presentation states made with pydicom, piece by piece or with everything, and the images that they are about.

    images = series(sample("MR_small.dcm"), 2)
    state = new_state(images)
    add_circular_shutter(state, centre=(32, 32), radius=20)
    state.save_as(path, write_like_original=False)

Places are (x, y), and sizes (columns, rows), whichever way round DICOM stores them.
"""
import numpy as np
import pydicom
from pydicom.dataset import FileMetaDataset
from pydicom.uid import ExplicitVRLittleEndian, generate_uid

from phantom import item

GRAYSCALE_SOFTCOPY = "1.2.840.10008.5.1.4.1.1.11.1"
LAYER = "DRAWING"


def _append(data_set, keyword, *values):
    present = data_set.get(keyword, [])
    setattr(data_set, keyword, ([present] if isinstance(present, str) else list(present)) + list(values))


def series(path, count):
    """So many copies of an image, each an instance of its own."""
    images = [pydicom.dcmread(path) for _ in range(count)]
    for number, image in enumerate(images, 1):
        image.SOPInstanceUID = image.file_meta.MediaStorageSOPInstanceUID = f"1.2.3.4.{number}"
        image.InstanceNumber = number
    return images


def reference(image, frames=None):
    made = item(ReferencedSOPClassUID=image.SOPClassUID, ReferencedSOPInstanceUID=image.SOPInstanceUID)
    if frames:
        made.ReferencedFrameNumber = frames
    return made


def new_state(images, label="STATE", date="20240102", time="030405"):
    """The least that a presentation state of these images must have: it shows each of them whole."""
    first = images[0]
    state = item(
        SOPClassUID=GRAYSCALE_SOFTCOPY, SOPInstanceUID=generate_uid(), Modality="PR", Manufacturer="",
        PatientName=first.PatientName, PatientID=first.PatientID, StudyInstanceUID=first.StudyInstanceUID,
        SeriesInstanceUID=generate_uid(), InstanceNumber=1, ContentLabel=label, ContentDescription="",
        ContentCreatorName="", PresentationCreationDate=date, PresentationCreationTime=time,
        PresentationLUTShape="IDENTITY",
        ReferencedSeriesSequence=[item(SeriesInstanceUID=first.SeriesInstanceUID,
                                       ReferencedImageSequence=[reference(image) for image in images])],
        DisplayedAreaSelectionSequence=[displayed_area((1, 1), (first.Columns, first.Rows))])
    state.file_meta = FileMetaDataset()
    state.file_meta.TransferSyntaxUID = ExplicitVRLittleEndian
    state.is_little_endian, state.is_implicit_VR = True, False
    return state


def displayed_area(top_left, bottom_right, mode="SCALE TO FIT", **more):
    return item(DisplayedAreaTopLeftHandCorner=list(top_left),
                DisplayedAreaBottomRightHandCorner=list(bottom_right), PresentationSizeMode=mode,
                **({"PresentationPixelAspectRatio": [1, 1]} | more))


def table(entries, bits, first=0, **more):
    """An item of a LUT sequence. Entries of 8 bits are packed."""
    made = item(**more)
    made.add_new("LUTDescriptor", "SS" if first < 0 else "US", [len(entries) % 65536, first, bits])
    made.add_new("LUTData", "OW", np.array(entries, np.uint8 if bits == 8 else "<u2").tobytes())
    return made


def add_voi(state, references=(), **attributes):
    """A window (`WindowCenter`, `WindowWidth`) or a table (`VOILUTSequence`). Without references for all images."""
    if references:
        attributes["ReferencedImageSequence"] = list(references)
    _append(state, "SoftcopyVOILUTSequence", item(**attributes))


def _add_shutter(data_set, shape, grey, **attributes):
    _append(data_set, "ShutterShape", shape)
    data_set.update(item(ShutterPresentationValue=grey, **attributes))


def add_rectangular_shutter(data_set, top_left, bottom_right, grey=0):
    _add_shutter(data_set, "RECTANGULAR", grey,
                 ShutterLeftVerticalEdge=top_left[0], ShutterUpperHorizontalEdge=top_left[1],
                 ShutterRightVerticalEdge=bottom_right[0], ShutterLowerHorizontalEdge=bottom_right[1])


def add_circular_shutter(data_set, centre, radius, grey=0):
    _add_shutter(data_set, "CIRCULAR", grey, CenterOfCircularShutter=[centre[1], centre[0]],
                 RadiusOfCircularShutter=radius)


def add_polygonal_shutter(data_set, vertices, grey=0):
    _add_shutter(data_set, "POLYGONAL", grey, VerticesOfThePolygonalShutter=[n for x, y in vertices for n in (y, x)])


def add_bitmap_shutter(data_set, group, grey=0):
    """It stands alone: a state has either this shutter or the others."""
    _add_shutter(data_set, "BITMAP", grey, ShutterOverlayGroup=group)


def plane(size, *boxes):
    """Pixels for an overlay: clear, but for the boxes (x, y, columns, rows), counted from 0."""
    pixels = np.zeros(size[::-1], np.uint8)
    for x, y, columns, rows in boxes:
        pixels[y:y + rows, x:x + columns] = 1
    return pixels


def add_overlay(data_set, group, pixels, kind="G", origin=(1, 1), description="", label="", layer=None):
    packed = np.packbits(pixels, bitorder="little").tobytes()
    elements = [(0x0010, "US", pixels.shape[0]), (0x0011, "US", pixels.shape[1]), (0x0022, "LO", description),
                (0x0040, "CS", kind), (0x0050, "SS", [origin[1], origin[0]]), (0x0100, "US", 1), (0x0102, "US", 0),
                (0x1500, "LO", label), (0x3000, "OW", packed + bytes(len(packed) % 2))]
    for number, vr, value in elements + ([(0x1001, "CS", layer)] if layer else []):
        data_set.add_new((group, number), vr, value)


def graphic(kind, points, filled=None, units="PIXEL"):
    made = item(GraphicAnnotationUnits=units, GraphicDimensions=2, NumberOfGraphicPoints=len(points),
                GraphicData=[float(n) for point in points for n in point], GraphicType=kind)
    if filled is not None:
        made.GraphicFilled = "Y" if filled else "N"
    return made


def text(words, box=None, anchor=None, justification="LEFT", anchor_visible=True, units="PIXEL"):
    """`box` is its top left and its bottom right corner."""
    made = item(UnformattedTextValue=words)
    if box:
        made.update(item(BoundingBoxAnnotationUnits=units, BoundingBoxTopLeftHandCorner=list(box[0]),
                         BoundingBoxBottomRightHandCorner=list(box[1]),
                         BoundingBoxTextHorizontalJustification=justification))
    if anchor:
        made.update(item(AnchorPointAnnotationUnits=units, AnchorPoint=list(anchor),
                         AnchorPointVisibility="Y" if anchor_visible else "N"))
    return made


def add_annotation(state, graphics=(), texts=(), references=()):
    lists = {"GraphicObjectSequence": graphics, "TextObjectSequence": texts, "ReferencedImageSequence": references}
    state.GraphicLayerSequence = [item(GraphicLayer=LAYER, GraphicLayerOrder=1)]
    _append(state, "GraphicAnnotationSequence",
            item(GraphicLayer=LAYER, **{keyword: list(items) for keyword, items in lists.items() if items}))


def add_mask(data_set, operation, viewing_mode="SUB", **attributes):
    data_set.RecommendedViewingMode = viewing_mode
    _append(data_set, "MaskSubtractionSequence", item(MaskOperation=operation, **attributes))


def everything(images, bitmap_shutter=False, masks=True):
    """A state of two or more images of 64 by 64 pixels that uses every module. DCMTK refuses one with masks."""
    state = new_state(images, "EVERYTHING")
    state.update(item(SpecificCharacterSet="ISO_IR 100", InstanceNumber=7, ContentDescription="Größe",
                      ContentCreatorName="Doe^Jane", ImageRotation=90, ImageHorizontalFlip="Y"))
    state.DisplayedAreaSelectionSequence = [displayed_area((3, 5), (60, 62))]

    state.ModalityLUTSequence = [table([2 * n for n in range(4096)], 16, ModalityLUTType="US")]
    add_voi(state, [reference(images[0])], WindowCenter=1200.5, WindowWidth=3200)
    add_voi(state, [reference(image) for image in images[1:]],
            VOILUTSequence=[table([n // 16 for n in range(4096)], 8, first=100, LUTExplanation="ramp")])
    del state.PresentationLUTShape
    state.PresentationLUTSequence = [table([4095 - 16 * n for n in range(256)], 12)]

    add_overlay(state, 0x6000, plane((64, 64), (10, 20, 5, 3), (12, 30, 1, 1)), "G", (1, 1), "marks", "M", LAYER)
    add_overlay(state, 0x6004, plane((64, 64), (0, 0, 64, 4), (0, 0, 6, 64)), "G" if bitmap_shutter else "R")
    if bitmap_shutter:
        add_bitmap_shutter(state, 0x6004, grey=0x8000)
    else:
        add_rectangular_shutter(state, (4, 6), (58, 60))
        add_circular_shutter(state, (30, 34), 28)
        add_polygonal_shutter(state, [(32, 1), (64, 50), (2, 62)], grey=0x8000)
    state.ShutterPresentationColorCIELabValue = [1000, 2000, 3000]

    add_annotation(state, graphics=[
        graphic("POINT", [(5.5, 6.25)]),
        graphic("POLYLINE", [(10, 10), (20, 10), (20, 18), (10, 10)], filled=True),
        graphic("INTERPOLATED", [(0.25, 0.5), (0.5, 0.75), (0.75, 0.5)], units="DISPLAY"),
        graphic("CIRCLE", [(40, 20), (46, 20)], filled=False),
        graphic("ELLIPSE", [(20, 45), (40, 45), (30, 40), (30, 50)], filled=True)])
    add_annotation(state, references=[reference(images[0], frames=[1, 3])], texts=[
        text("box", box=((2, 3), (30, 12)), justification="CENTER"),
        text("anchor", anchor=(0.5, 0.25), anchor_visible=False, units="DISPLAY"),
        text("5 µm\\both", box=((32, 50), (62, 60)), justification="RIGHT", anchor=(28, 44))])

    if masks:
        add_mask(state, "AVG_SUB", MaskFrameNumbers=[1, 2], ContrastFrameAveraging=2, SubtractionItemID=4,
                 MaskSubPixelShift=[0.5, -1.25], ApplicableFrameRange=[3, 5, 7, 9], MaskOperationExplanation="mean")
        add_mask(state, "TID", TIDOffset=-2, ContrastFrameAveraging=3)
        add_mask(state, "REV_TID", TIDOffset=1, ApplicableFrameRange=[5, 8])
    return state
