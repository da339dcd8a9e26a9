import { type PedidoDeConfirmacao, pedirConfirmacao } from '@/data/ui/janelas/perguntas'

const SO_DE_UM_LADO =
  'Um contrato costuma ser assinado pelos dois lados. Sem a assinatura da empresa, ele prova só o que a outra pessoa aceitou.'

/** Um contrato só perde a assinatura da empresa de propósito. `deOnde`: "do contrato", "do modelo de contrato". */
export const confirmarContratoSemEmpresa = (
  deOnde: string,
  detalhes: PedidoDeConfirmacao['detalhes'],
): Promise<boolean> =>
  pedirConfirmacao({
    titulo: `Tirar a assinatura da empresa ${deOnde}?`,
    tom: 'atencao',
    mensagem: SO_DE_UM_LADO,
    detalhes,
    confirmar: 'Tirar mesmo assim',
    cancelar: 'Manter a empresa',
  })
