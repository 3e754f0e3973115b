import { Col, Row, type RowProps } from 'antd';

export const GridRoot = /* @__PURE__ */ Object.assign((props: RowProps) => <Row {...props} />, { Row, Col });
