import { onde, ordenarPor } from '@nuvem/cliente/banco'
import { consultaDasMensagens, daEmpresa, doAutor } from './consultas'
import type { MensagemDoSuporte, PedidoDeSuporte } from './tipos'
import { useConsultaAoVivo } from './useConsultaAoVivo'

/** Da mais antiga para a mais nova. */
export const useMensagensDoPedido = ({ id, orgId, autorUid }: PedidoDeSuporte) =>
  useConsultaAoVivo<MensagemDoSuporte>(id, () =>
    consultaDasMensagens(onde('pedidoId', '==', id), daEmpresa(orgId), doAutor(autorUid), ordenarPor('em')),
  )
