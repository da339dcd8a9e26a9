import { Navigate } from 'react-router'
import { caminhoDoPortal } from '@/sessao/ajustes'

/** A conta do portal não abre mais nada: de onde quer que esteja, volta para ele. */
export const IrParaOPortal = ({ orgId }: { orgId: string }) => <Navigate to={caminhoDoPortal(orgId)} replace />
