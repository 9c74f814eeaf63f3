<?xml version="1.0" encoding="UTF-8"?>
<!-- What all report style sheets share. A report's document holds sections; each is shown as its content asks for:

       <Statistics><Count/>...</Statistics>               names and values
       <Points><Point><Name/><X/>...</Point>...</Points>  a table, one row for each group

     Heads and titles stand below. Columns without any value don't appear, and fields that users added do, under
     their own names. A section appears when the chosen style has it ticked or doesn't know it. Values with the
     attribute Exceeds are beyond their limits and stand out. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform" xmlns:s="x-schema:ReportStyles.xdr"
                xmlns:c="urn:columns" exclude-result-prefixes="s c">
  <xsl:output method="html"/>

  <!-- label: in lists of names and values; number: right-aligned; key: tells which row it is; rare: only with the
       style's "All fields"; never: for programs -->
  <c:heads>
    <c:head name="RowNr" number="1">No.</c:head>
    <c:head name="SetupPointName" key="1">Station</c:head>
    <c:head name="Name" key="1" label="Setup">Point</c:head>
    <c:head name="PointName" key="1">Point</c:head>
    <c:head name="FixedType">Fixed</c:head>
    <c:head name="OriginPt" key="1">From</c:head>
    <c:head name="FromPoint" key="1">From</c:head>
    <c:head name="DestPt" key="1">To</c:head>
    <c:head name="ToPoint" key="1">To</c:head>
    <c:head name="Type">Type</c:head>
    <c:head name="SegType">Segment</c:head>
    <c:head name="SegValue" number="1">Value</c:head>
    <c:head name="PropValue" number="1">Proportional</c:head>
    <c:head name="SumDist" number="1">Station</c:head>
    <c:head name="Offset" number="1">Offset</c:head>
    <c:head name="StatPoint" key="1">Point</c:head>
    <c:head name="DirAngle">Ref.</c:head>
    <c:head name="Value" number="1">Direction / Angle</c:head>
    <c:head name="CP1">Par. 1</c:head>
    <c:head name="CP1Value" number="1">Value 1</c:head>
    <c:head name="CP2">Par. 2</c:head>
    <c:head name="CP2Value" number="1">Value 2</c:head>
    <c:head name="Solution">Side</c:head>
    <c:head name="AdjBearing" number="1">Bearing / Angle</c:head>
    <c:head name="ResBearing" number="1">Residual</c:head>
    <c:head name="HzAngle" number="1">Horizontal angle</c:head>
    <c:head name="VAngle" number="1">Vertical angle</c:head>
    <c:head name="SlopeDistance" number="1">Slope dist.</c:head>
    <c:head name="RodHeight" number="1">Rod height</c:head>
    <c:head name="HzAngleType" rare="1">Hz type</c:head>
    <c:head name="VAngleType" rare="1">V type</c:head>
    <c:head name="InclinationCross" number="1" rare="1">Incl. across</c:head>
    <c:head name="InclinationLength" number="1" rare="1">Incl. along</c:head>
    <c:head name="ReflectorConstant" number="1" rare="1">Refl. const.</c:head>
    <c:head name="CompensatorOn" rare="1">Compensator</c:head>
    <c:head name="AngleCorrectionOn" rare="1">Angle corr.</c:head>
    <c:head name="OffsetUp" number="1">Up</c:head>
    <c:head name="OffsetRight" number="1">Right</c:head>
    <c:head name="OffsetAlong" number="1">Along</c:head>
    <c:head name="X" number="1">Easting</c:head>
    <c:head name="Y" number="1">Northing</c:head>
    <c:head name="Z" number="1">Height</c:head>
    <c:head name="StdDevPos" number="1">Std. dev. position</c:head>
    <c:head name="StdDevElev" number="1" label="Standard deviation, height" limit="StdDevElevation">Std. dev. height</c:head>
    <c:head name="M0" number="1" rare="1">M0</c:head>
    <c:head name="Qxx" number="1" rare="1">Qxx</c:head>
    <c:head name="Qxy" number="1" rare="1">Qxy</c:head>
    <c:head name="Qxz" number="1" rare="1">Qxz</c:head>
    <c:head name="Qyy" number="1" rare="1">Qyy</c:head>
    <c:head name="Qyz" number="1" rare="1">Qyz</c:head>
    <c:head name="Qzz" number="1" rare="1">Qzz</c:head>
    <c:head name="CreationRole" never="1"/>
    <c:head name="IncludeInMean" never="1"/>
    <c:head name="Provider" never="1"/>
    <c:head name="ProvidingCoord" never="1"/>
    <c:head name="CurveType" never="1"/>
    <c:head name="Info" rare="1">Origin</c:head>
    <c:head name="Hz" number="1">Horizontal angle</c:head>
    <c:head name="HzWTest" number="1">w</c:head>
    <c:head name="V" number="1">Vertical angle</c:head>
    <c:head name="VWTest" number="1">w</c:head>
    <c:head name="Dist" number="1">Slope dist.</c:head>
    <c:head name="DistWTest" number="1">w</c:head>
    <c:head name="CritValue" number="1">Critical</c:head>
    <c:head name="AdjHz" number="1">Horizontal angle</c:head>
    <c:head name="ResHz" number="1">Residual hz</c:head>
    <c:head name="AdjV" number="1">Vertical angle</c:head>
    <c:head name="ResV" number="1">Residual v</c:head>
    <c:head name="PtOrient" number="1">Orientation</c:head>
    <c:head name="ResOrient" number="1">Residual</c:head>
    <c:head name="AdjDist" number="1">Distance</c:head>
    <c:head name="ResDist" number="1">Residual dist.</c:head>
    <c:head name="Easting" number="1">Easting</c:head>
    <c:head name="Northing" number="1">Northing</c:head>
    <c:head name="Elevation" number="1">Height</c:head>
    <c:head name="ResHeight" number="1">Residual height</c:head>
    <c:head name="ResEast" number="1">Residual easting</c:head>
    <c:head name="ResNorth" number="1">Residual northing</c:head>
    <c:head name="ResElev" number="1">Residual height</c:head>
    <c:head name="CreationDate" rare="1">Date</c:head>
    <c:head name="Remarks">Remarks</c:head>
    <c:head name="InstrumentHeight" number="1">Instrument height</c:head>
    <c:head name="Orientation">Orientation</c:head>
    <c:head name="StdDevEast" limit="StdDevPosition">Standard deviation, easting</c:head>
    <c:head name="StdDevNorth" limit="StdDevPosition">Standard deviation, northing</c:head>
    <c:head name="StdDevOrient">Standard deviation, orientation</c:head>
    <c:head name="StdDevPosition">Standard deviation, position</c:head>
    <c:head name="StdDevElevation">Standard deviation, height</c:head>
    <c:head name="OrientMeasCount">Orientation measurements</c:head>
    <c:head name="OrientPointCount">Orientation points</c:head>
    <c:head name="SideshotMeasCount">Sideshots</c:head>
    <c:head name="SideshotPointCount">Sideshot points</c:head>
    <c:head name="FixedMeasCount">Measurements to fixed points</c:head>
    <c:head name="FixedPointsCount">Fixed points</c:head>
    <c:head name="NewPointsCount">New points</c:head>
    <c:head name="EastMisc">Easting</c:head>
    <c:head name="NorthMisc">Northing</c:head>
    <c:head name="ElevationMisc">Height</c:head>
    <c:head name="AngleMisc">Angle</c:head>
    <c:head name="LinearMisc">Linear</c:head>
    <c:head name="LatitudeMisc">Along the traverse</c:head>
    <c:head name="DepartureMisc">Across the traverse</c:head>
    <c:head name="StdDevHz">Standard deviation, horizontal angles</c:head>
    <c:head name="StdDevV">Standard deviation, vertical angles</c:head>
    <c:head name="StdDevDist">Standard deviation, distances</c:head>
    <c:head name="StdDevDistPPM">Standard deviation, distances (ppm)</c:head>
    <c:head name="StdDevSetupCtrErr">Standard deviation, centering of stations</c:head>
    <c:head name="StdDevTargetCtrErr">Standard deviation, centering of targets</c:head>
    <c:head name="StdDevInstrHeight">Standard deviation, instrument heights</c:head>
    <c:head name="StdDevRodHeight">Standard deviation, rod heights</c:head>
    <c:head name="SignifAlpha">Significance level</c:head>
    <c:head name="QualityBeta">Power of the test</c:head>
    <c:head name="AdjustmentType">Adjustment</c:head>
    <c:head name="GlobalTestVal">Model test</c:head>
    <c:head name="GlobalTestCritVal">Critical value</c:head>
    <c:head name="GlobalTestResult">Result of the test</c:head>
    <c:head name="Redundancy">Redundancy</c:head>
    <c:head name="AngleFormat">Measured as</c:head>
    <c:head name="TraverseType">Traverse</c:head>
    <c:head name="StartPoint">Start point</c:head>
    <c:head name="EndPoint">End point</c:head>
    <c:head name="BacksightPoint">Backsight point</c:head>
    <c:head name="BacksightDir">Backsight direction</c:head>
    <c:head name="ForesightPoint">Foresight point</c:head>
    <c:head name="ForesightDir">Foresight direction</c:head>
    <c:head name="ClosureEast">Closure, easting</c:head>
    <c:head name="ClosureNorth">Closure, northing</c:head>
    <c:head name="ClosureDir">Closure, direction</c:head>
    <c:head name="ClosureDist">Closure, distance</c:head>
    <c:head name="TotalLength">Total length</c:head>
    <c:head name="RelativeError">Relative error</c:head>
    <c:head name="StatType">Stationing</c:head>
    <c:head name="LineLength">Length of the line</c:head>
    <c:head name="SegmentCount">Segments</c:head>
    <c:head name="LengthError">Length error</c:head>
    <c:head name="Remainder">Remainder</c:head>
    <c:head name="Proportion">Proportional</c:head>
    <c:head name="ProportionFactor">Factor</c:head>
  </c:heads>

  <c:titles>
    <c:title name="Setup">Station</c:title>
    <c:title name="Setups">Stations</c:title>
    <c:title name="OrientationMeasurements">Orientation measurements</c:title>
    <c:title name="OrientationPoints">Orientation points</c:title>
    <c:title name="SideshotMeasurements">Sideshots</c:title>
    <c:title name="SideshotPoints">Sideshot points</c:title>
    <c:title name="Statistics">Statistics</c:title>
    <c:title name="ToleranceLimit">Tolerance limits</c:title>
    <c:title name="Result">Result</c:title>
    <c:title name="ResultDetails">Residuals</c:title>
    <c:title name="Settings">Settings</c:title>
    <c:title name="RawMeasurements">Measurements</c:title>
    <c:title name="ReferencePoints">Reference points</c:title>
    <c:title name="TestStatistics">Test statistics</c:title>
    <c:title name="WTest">W-test</c:title>
    <c:title name="ResultPoints">New points</c:title>
    <c:title name="AdjustedMeasurements">Adjusted measurements</c:title>
    <c:title name="TravAndFixedMeas">Measurements</c:title>
    <c:title name="FixedPoints">Fixed points</c:title>
    <c:title name="NewPoints">New points</c:title>
    <c:title name="TravStatistics">Statistics</c:title>
    <c:title name="TravToleranceLimit">Tolerance limits</c:title>
    <c:title name="TravResults">Misclosures</c:title>
    <c:title name="Tacheometries">Stations one by one</c:title>
    <c:title name="Segments">Stations along the line</c:title>
    <c:title name="Results">Results</c:title>
    <c:title name="References">References</c:title>
    <c:title name="Measurements">Measurements</c:title>
    <c:title name="AdjMeasurements">Adjusted measurements</c:title>
  </c:titles>

  <xsl:variable name="heads" select="document('')/*/c:heads/c:head"/>
  <xsl:variable name="titles" select="document('')/*/c:titles/c:title"/>
  <xsl:variable name="style" select="/Root/s:*[last()]"/>
  <xsl:variable name="allFields" select="$style/s:AllFields/@Select = 1"/>
  <xsl:variable name="known">
    <xsl:for-each select="$heads">|<xsl:value-of select="@name"/></xsl:for-each>|</xsl:variable>

  <xsl:template match="/Root">
    <html>
      <head>
        <title><xsl:value-of select="General/ComputationType"/></title>
        <style>
          <xsl:variable name="page" select="$style/s:Page"/>
          body { font-family: <xsl:value-of select="$page/s:Font-Family/@Value"/>; font-size: <xsl:value-of select="$page/s:Font-Size/@Value"/>pt }
          h1 { font-size: 160%; margin: 0px 0px 6px 0px; color: <xsl:value-of select="$page/s:Color/@Value"/> }
          h2 { font-size: 115%; margin: 16px 0px 4px 0px; color: <xsl:value-of select="$page/s:Color/@Value"/> }
          h3 { font-size: 100%; margin: 12px 0px 3px 0px }
          table { border-spacing: 0px }
          th { text-align: left; vertical-align: bottom; border-bottom: 1px solid #000000; padding: 2px 8px 2px 0px }
          td { vertical-align: top; border-bottom: 1px solid #d8d8d8; padding: 2px 8px 2px 0px }
          .n { text-align: right; white-space: nowrap; padding: 2px 8px 2px 6px }
          .p { white-space: nowrap }
          .v { page-break-inside: avoid }
          .v td { border-style: none; padding: 1px 24px 1px 0px }
          .x { font-weight: bold }
        </style>
      </head>
      <body>
        <xsl:apply-templates select="General"/>
        <xsl:apply-templates select="*[not(self::General or self::s:*)]"/>
      </body>
    </html>
  </xsl:template>

  <xsl:template match="General">
    <xsl:variable name="data" select="ComputationData"/>
    <h1>
      <xsl:value-of select="ComputationType"/>
      <xsl:if test="$data/Name[text()]">: <xsl:value-of select="$data/Name"/></xsl:if>
    </h1>
    <table class="v">
      <tr><td>Survey</td><td><xsl:value-of select="Survey"/></td></tr>
      <xsl:if test="$data/CreationDate[text()]">
        <tr><td>Date</td><td><xsl:value-of select="$data/CreationDate"/></td></tr>
      </xsl:if>
      <xsl:if test="$data/Remarks[text()]">
        <tr><td>Remarks</td><td><xsl:apply-templates select="$data/Remarks" mode="value"/></td></tr>
      </xsl:if>
    </table>
    <xsl:if test="State">
      <p class="x">No valid results: the computation failed, or something it uses has changed since.</p>
    </xsl:if>
  </xsl:template>

  <!-- A section without content leaves no heading. -->
  <xsl:template match="*">
    <xsl:variable name="name" select="name()"/>
    <xsl:variable name="section" select="$style/s:*[local-name() = $name]"/>
    <xsl:if test="not($section/@Select = 0) and .//*[text()]">
      <h2>
        <xsl:value-of select="$titles[@name = $name]"/>
        <xsl:if test="not($titles[@name = $name])"><xsl:value-of select="$name"/></xsl:if>
      </h2>
      <xsl:apply-templates select="." mode="content"/>
    </xsl:if>
  </xsl:template>

  <xsl:template match="*" mode="content">
    <xsl:choose>
      <xsl:when test="*/*">
        <xsl:call-template name="table"><xsl:with-param name="rows" select="*"/></xsl:call-template>
      </xsl:when>
      <xsl:otherwise><xsl:call-template name="values"/></xsl:otherwise>
    </xsl:choose>
  </xsl:template>

  <xsl:template match="RawMeasurements" mode="content">
    <xsl:for-each select="SetupDatas[SetupMeas]">
      <h3>
        <xsl:text>Station </xsl:text><xsl:apply-templates select="Setup/SetupPointName" mode="value"/>
        <xsl:if test="Setup/InstrumentHeight[text()]">, instrument height <xsl:value-of select="Setup/InstrumentHeight"/></xsl:if>
      </h3>
      <xsl:call-template name="table">
        <xsl:with-param name="rows" select="SetupMeas/*"/>
        <xsl:with-param name="without" select="'|OriginPt|'"/>
      </xsl:call-template>
    </xsl:for-each>
  </xsl:template>

  <xsl:template match="Tacheometries" mode="content">
    <xsl:apply-templates select="Tacheometry/*"/>
  </xsl:template>

  <!-- One row for each of `rows`, which are elements of one name. What is too wide for the paper becomes two tables:
       the usual fields, and the rare ones with those that users added. -->
  <xsl:template name="table">
    <xsl:param name="rows"/>
    <xsl:param name="without"/>
    <xsl:param name="fields" select="'all'"/>
    <xsl:variable name="present">
      <xsl:text>|</xsl:text>
      <xsl:call-template name="names"><xsl:with-param name="elements" select="$rows/*[text()]"/></xsl:call-template>
    </xsl:variable>
    <xsl:variable name="columns" select="$heads[contains($present, concat('|', @name, '|'))
                                                and not(@never) and ($allFields or not(@rare))
                                                and not(contains($without, concat('|', @name, '|')))
                                                and ($fields = 'all' or @key or boolean(@rare) = ($fields = 'rare'))]"/>
    <xsl:variable name="own">
      <xsl:if test="$fields != 'usual'">
        <xsl:call-template name="unknown"><xsl:with-param name="names" select="substring($present, 2)"/></xsl:call-template>
      </xsl:if>
    </xsl:variable>
    <xsl:choose>
      <xsl:when test="$fields = 'all' and count($columns) &gt; 9 and $columns/@rare">
        <xsl:call-template name="table">
          <xsl:with-param name="rows" select="$rows"/>
          <xsl:with-param name="without" select="$without"/>
          <xsl:with-param name="fields" select="'usual'"/>
        </xsl:call-template>
        <br/>
        <xsl:call-template name="table">
          <xsl:with-param name="rows" select="$rows"/>
          <xsl:with-param name="without" select="$without"/>
          <xsl:with-param name="fields" select="'rare'"/>
        </xsl:call-template>
      </xsl:when>
      <xsl:otherwise>
        <xsl:call-template name="rows">
          <xsl:with-param name="rows" select="$rows"/>
          <xsl:with-param name="columns" select="$columns"/>
          <xsl:with-param name="own" select="$own"/>
        </xsl:call-template>
      </xsl:otherwise>
    </xsl:choose>
  </xsl:template>

  <xsl:template name="rows">
    <xsl:param name="rows"/>
    <xsl:param name="columns"/>
    <xsl:param name="own"/>
    <table>
      <thead>
        <tr>
          <xsl:for-each select="$columns">
            <th>
              <xsl:if test="@number"><xsl:attribute name="class">n</xsl:attribute></xsl:if>
              <xsl:choose>
                <xsl:when test="@name = 'Name' and $rows/SetupPointName">Setup</xsl:when>
                <xsl:otherwise><xsl:value-of select="."/></xsl:otherwise>
              </xsl:choose>
            </th>
          </xsl:for-each>
          <xsl:call-template name="own-cells"><xsl:with-param name="names" select="$own"/></xsl:call-template>
        </tr>
      </thead>
      <xsl:for-each select="$rows">
        <xsl:variable name="row" select="."/>
        <tr>
          <xsl:if test="*/@Exceeds"><xsl:attribute name="class">x</xsl:attribute></xsl:if>
          <xsl:for-each select="$columns">
            <td>
              <xsl:choose>
                <xsl:when test="@number"><xsl:attribute name="class">n</xsl:attribute></xsl:when>
                <xsl:when test="@name != 'Remarks'"><xsl:attribute name="class">p</xsl:attribute></xsl:when>
              </xsl:choose>
              <xsl:apply-templates select="$row/*[name() = current()/@name]" mode="value"/>
            </td>
          </xsl:for-each>
          <xsl:call-template name="own-cells">
            <xsl:with-param name="names" select="$own"/>
            <xsl:with-param name="row" select="$row"/>
          </xsl:call-template>
        </tr>
      </xsl:for-each>
    </table>
  </xsl:template>

  <!-- The names that the elements have, each once and with a bar behind it. Keys would take ages: each of their values
       is kept as a set, and here one value has all elements. -->
  <xsl:template name="names">
    <xsl:param name="elements"/>
    <xsl:variable name="name" select="name($elements)"/>
    <xsl:if test="$name">
      <xsl:value-of select="concat($name, '|')"/>
      <xsl:call-template name="names">
        <xsl:with-param name="elements" select="$elements[name() != $name]"/>
      </xsl:call-template>
    </xsl:if>
  </xsl:template>

  <!-- Those of the names that stand under no head above. -->
  <xsl:template name="unknown">
    <xsl:param name="names"/>
    <xsl:variable name="name" select="substring-before($names, '|')"/>
    <xsl:if test="$name">
      <xsl:if test="not(contains($known, concat('|', $name, '|')))"><xsl:value-of select="concat($name, '|')"/></xsl:if>
      <xsl:call-template name="unknown">
        <xsl:with-param name="names" select="substring-after($names, '|')"/>
      </xsl:call-template>
    </xsl:if>
  </xsl:template>

  <!-- Without a row their heads. -->
  <xsl:template name="own-cells">
    <xsl:param name="names"/>
    <xsl:param name="row" select="/.."/>
    <xsl:variable name="name" select="substring-before($names, '|')"/>
    <xsl:if test="$name">
      <xsl:choose>
        <xsl:when test="$row"><td><xsl:value-of select="$row/*[name() = $name]"/></td></xsl:when>
        <xsl:otherwise><th><xsl:value-of select="$name"/></th></xsl:otherwise>
      </xsl:choose>
      <xsl:call-template name="own-cells">
        <xsl:with-param name="names" select="substring-after($names, '|')"/>
        <xsl:with-param name="row" select="$row"/>
      </xsl:call-template>
    </xsl:if>
  </xsl:template>

  <!-- ".101" of a survey whose points have no prefix: beside figures that reads as a number. -->
  <xsl:template match="SetupPointName|PointName|Name[not(../SetupPointName)]|OriginPt|DestPt|FromPoint|ToPoint
                       |StatPoint|StartPoint|EndPoint|BacksightPoint|ForesightPoint" mode="value">
    <xsl:value-of select="substring(., 1 + starts-with(., '.'))"/>
  </xsl:template>

  <!-- These come with all their digits and the user's decimal sign. -->
  <xsl:template match="M0|ProportionFactor" mode="value">
    <xsl:variable name="number" select="number(translate(., ',', '.'))"/>
    <xsl:choose>
      <xsl:when test="string($number) = 'NaN'"><xsl:value-of select="."/></xsl:when>
      <xsl:when test="contains(., ',')">
        <xsl:value-of select="translate(format-number($number, '0.######'), '.', ',')"/>
      </xsl:when>
      <xsl:otherwise><xsl:value-of select="format-number($number, '0.######')"/></xsl:otherwise>
    </xsl:choose>
  </xsl:template>

  <!-- Comments have lines. -->
  <xsl:template match="*[contains(., '&#10;')]" mode="value" name="lines">
    <xsl:param name="text" select="."/>
    <xsl:value-of select="substring-before(concat($text, '&#10;'), '&#10;')"/>
    <xsl:if test="contains($text, '&#10;')">
      <br/>
      <xsl:call-template name="lines">
        <xsl:with-param name="text" select="substring-after($text, '&#10;')"/>
      </xsl:call-template>
    </xsl:if>
  </xsl:template>

  <!-- The current element's children as names and values. With `limits`, elements of the same names or of those
       that the heads say, these stand beside their values. Long texts follow in a table where they are wrapped. -->
  <xsl:template name="values">
    <xsl:param name="limits" select="/.."/>
    <xsl:variable name="long" select="*[string-length() &gt; 40 or contains(., '&#10;')]"/>
    <table class="v">
      <xsl:apply-templates select="*[text()][count(.|$long) &gt; count($long)]" mode="row">
        <xsl:with-param name="limits" select="$limits"/>
      </xsl:apply-templates>
    </table>
    <xsl:if test="$long">
      <table class="v">
        <xsl:apply-templates select="$long" mode="row"><xsl:with-param name="wraps" select="1"/></xsl:apply-templates>
      </table>
    </xsl:if>
  </xsl:template>

  <xsl:template match="*" mode="row">
    <xsl:param name="limits" select="/.."/>
    <xsl:param name="wraps"/>
    <xsl:variable name="name" select="name()"/>
    <xsl:variable name="head" select="$heads[@name = $name]"/>
    <xsl:variable name="limit" select="$limits[name() = $name or name() = $head/@limit][text()]"/>
    <xsl:if test="not($head/@never) and ($allFields or not($head/@rare))">
      <tr>
        <xsl:if test="@Exceeds"><xsl:attribute name="class">x</xsl:attribute></xsl:if>
        <td>
          <xsl:choose>
            <xsl:when test="$head/@label"><xsl:value-of select="$head/@label"/></xsl:when>
            <xsl:when test="$head"><xsl:value-of select="$head"/></xsl:when>
            <xsl:otherwise><xsl:value-of select="$name"/></xsl:otherwise>
          </xsl:choose>
        </td>
        <td>
          <xsl:if test="not($wraps)"><xsl:attribute name="class">n</xsl:attribute></xsl:if>
          <xsl:apply-templates select="." mode="value"/>
        </td>
        <td>
          <xsl:if test="$limit">
            <xsl:text>limit </xsl:text><xsl:value-of select="$limit"/>
            <xsl:if test="@Exceeds"> EXCEEDED</xsl:if>
          </xsl:if>
        </td>
      </tr>
    </xsl:if>
  </xsl:template>
</xsl:stylesheet>
