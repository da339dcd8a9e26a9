import type { Dia } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { novaDecisao } from '@/financeiro/aprovar/historico/novaDecisao'
import { CONTRATO_DE_EXEMPLO } from '../contratos/demonstracao'
import { idDaFaturaAutomatica } from '../contratos/faturamentoRecorrente'
import { mesesAtras, naManhaDe, QUEM_FATURA } from '../demonstracao/historia'
import { rotuloDoMotivoDaNota } from '../fatura/notaDeCredito'
import type { Fatura } from '../tipos'
import { idDoPedidoDoFaturamento } from './alcadaDoFaturamento'
import { pedidoDeDesconto, pedidoDeNotaDeCredito } from './pedidosDaFatura'
import type { NovoPedidoDoFaturamento } from './tipos'

const { uid: porUid, nome: porNome } = QUEM_ENTRA.admin
const UMA_HORA = 3_600_000

/** Um pedido do dia em que a fatura saiu, decidido na mesma manhã. */
function decidido(novo: NovoPedidoDoFaturamento, emissao: Dia, recusa: string | null) {
  const { descricao: titulo, motivo: detalhe, valorCentavos, empresaId } = novo
  const id = idDoPedidoDoFaturamento(novo.acao, novo.alvoId)
  const desde = naManhaDe(emissao)
  const em = new Date(Date.parse(desde) + UMA_HORA)
  const solicitanteNome = QUEM_FATURA.nome
  const pedido = { tipo: 'faturamento', alvoId: id, titulo, detalhe, contraparte: '', solicitanteNome } as const
  const decisao = recusa ? 'recusado' : 'aprovado'
  return [
    documento('faturamento_aprovacoes', {
      id,
      dados: null,
      ...novo,
      status: recusa ? 'recusado' : 'executado',
      porUid: QUEM_FATURA.uid,
      porNome: solicitanteNome,
      criadoEm: new Date(desde),
      decididoPorUid: porUid,
      decididoPorNome: porNome,
      decididoEm: em,
      motivoDecisao: recusa,
      ...(!recusa && { executadoEm: em }),
    }),
    documento('aprovacoes_decisoes', {
      id: `${id}-1`,
      ...novaDecisao(
        { ...pedido, empresaId: empresaId ?? '', valorCentavos, desde },
        { decisao, porUid, porNome, motivo: recusa, canal: 'web-computador' },
        em,
      ),
    }),
  ]
}

/** Nada espera decisão. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['faturamento'],
  gerar(hoje, acervo) {
    const faturas = mapaPorId(acervo<Fatura>('faturas'))
    const contestada = faturas.get('avulsa-contestada')!
    const credito = contestada.notasCredito![0]!
    const doOrgao = faturas.get(idDaFaturaAutomatica(CONTRATO_DE_EXEMPLO.orgaoFederal, mesesAtras(hoje, 2)))!
    return [
      ...decidido(
        pedidoDeNotaDeCredito(contestada, credito, rotuloDoMotivoDaNota(credito.motivo)),
        contestada.dataEmissao!,
        null,
      ),
      ...decidido(
        pedidoDeDesconto(doOrgao, 750_00, 'Combinado para o pagamento sair antes do prazo.'),
        doOrgao.dataEmissao!,
        'O contrato não prevê desconto.',
      ),
    ]
  },
}
