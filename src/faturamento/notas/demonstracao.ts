import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { idDoPedidoDoFaturamento } from '../aprovar/alcadaDoFaturamento'
import { CONTRATO_DE_EXEMPLO } from '../contratos/demonstracao'
import { naManhaDe, QUEM_FATURA } from '../demonstracao/historia'
import { lerServicosFiscais } from '../fiscal/lerServicosFiscais'
import type { Fatura, NotaFiscalServico as Nota } from '../tipos'
import { type ListasDaNota, previaDaNota } from './contextoDaNota'
import { autorizacaoSimulada, contadorDaDps, novaNota } from './novaNota'
import { pedidoDeCancelamentoDaNota } from './pedidoDeCancelamentoDaNota'
import { bloqueia } from './problemas'

/** O que aconteceu com as notas de uma fatura; cada `nova()` gasta um número. */
type Historia = (nova: () => Nota, hoje: Dia) => Nota[]

const autorizada = (nota: Nota): Nota => ({
  ...nota,
  ...autorizacaoSimulada(nota, nota.criadaEm),
  situacao: 'autorizada',
})

const comCancelamento = (nota: Nota, dia: Dia, desfecho: Partial<Nota>): Nota => ({
  ...autorizada(nota),
  cancelamento: {
    em: naManhaDe(dia),
    por: QUEM_FATURA.nome,
    motivo: 'O cliente pediu a nota em nome de outra filial.',
  },
  ...desfecho,
})

const rejeitada = (nota: Nota): Nota => ({
  ...nota,
  situacao: 'rejeitada',
  motivoRejeicao: { codigo: 'E0240', texto: 'O CEP informado não pertence ao município do endereço do tomador.' },
})

function substituida(nova: () => Nota): Nota[] {
  const antiga = autorizada(nova())
  const substituicao = {
    chaveAcesso: antiga.chaveAcesso!,
    codigo: '99',
    motivo: 'Faltou o número do pedido de compra.',
  } as const
  return [
    { ...antiga, situacao: 'substituida' },
    { ...autorizada(nova()), substitui: antiga.id, substituicao },
  ]
}

const DAS_MAIS_VELHAS: Historia[] = [
  (nova, hoje) => [comCancelamento(nova(), somarDias(hoje, -3), { situacao: 'em_analise_fiscal' })],
  (nova, hoje) => [
    comCancelamento(nova(), somarDias(hoje, -12), { situacao: 'cancelamento_indeferido', negadoPor: 'prefeitura' }),
  ],
  nova => {
    const primeira = nova()
    return [comCancelamento(primeira, primeira.criadaEm.slice(0, 10), { situacao: 'cancelada' }), autorizada(nova())]
  },
  substituida,
  nova => [rejeitada(nova()), autorizada(nova())],
]

const DAS_MAIS_NOVAS: Historia[] = [
  () => [],
  () => [],
  nova => [nova()],
  nova => [{ ...nova(), situacao: 'processando' }],
  nova => [{ ...nova(), situacao: 'erro_transitorio', ultimaFalha: 'O governo não respondeu (o prazo acabou).' }],
  nova => [rejeitada(nova())],
  (nova, hoje) => [comCancelamento(nova(), hoje, { situacao: 'cancelamento_solicitado' })],
]

const SEM_SURPRESA: Historia = nova => [autorizada(nova())]

const ehDoOrgaoFederal = ({ contratoId }: Fatura) => contratoId === CONTRATO_DE_EXEMPLO.orgaoFederal

function pedidoDeExemplo(nota: Nota, fatura: Fatura, hoje: Dia) {
  const pedido = pedidoDeCancelamentoDaNota(nota, fatura, 'O órgão pediu a nota com o número do empenho novo.')
  return documento('faturamento_aprovacoes', {
    id: idDoPedidoDoFaturamento(pedido.acao, pedido.alvoId),
    brutoCentavos: null,
    dados: null,
    ...pedido,
    status: 'pendente',
    porUid: QUEM_FATURA.uid,
    porNome: QUEM_FATURA.nome,
    criadoEm: new Date(naManhaDe(hoje)),
    decididoPorUid: null,
    decididoPorNome: null,
    decididoEm: null,
    motivoDecisao: null,
  })
}

/** Uma nota simulada para cada fatura que não teve a sua emitida fora, e ao menos uma em cada situação. */
function gerar(hoje: Dia, acervo: Acervo) {
  const listas: Omit<ListasDaNota, 'hoje'> = {
    contratos: acervo('contratos'),
    empresas: acervo('empresas'),
    clientes: acervo('clientes'),
    postos: acervo('postos'),
    config: lerServicosFiscais(acervo('config').find(({ id }) => id === 'servicos_fiscais')),
  }
  const prontas = acervo<Fatura>('faturas')
    .filter(fatura => faturaEmitidaOuPaga(fatura) && fatura.dataEmissao && !fatura.numeroNotaFiscal)
    .sort((a, b) => a.dataEmissao!.localeCompare(b.dataEmissao!))
    .flatMap(fatura => {
      const { rascunho, problemas } = previaDaNota(fatura, { ...listas, hoje: fatura.dataEmissao! })
      return rascunho && !problemas.some(bloqueia) ? { fatura, rascunho } : []
    })
  const comuns = prontas.filter(({ fatura }) => !ehDoOrgaoFederal(fatura))
  // A lista abre nos últimos três meses, e é neles que cada situação tem de aparecer.
  const velha = comuns.findIndex(({ fatura }) => fatura.dataEmissao! >= somarDias(hoje, -85))
  const historias = new Map([
    ...DAS_MAIS_VELHAS.map((historia, i) => [comuns[velha + i], historia] as const),
    ...DAS_MAIS_NOVAS.map((historia, i) => [comuns.at(-1 - i), historia] as const),
  ])
  const contadores = new Map<string, number>()
  const notas = prontas.flatMap(pronta => {
    const { fatura, rascunho } = pronta
    const nova = () => {
      const numeroDps = (contadores.get(contadorDaDps(rascunho)) ?? 0) + 1
      contadores.set(contadorDaDps(rascunho), numeroDps)
      const [empresaId, criadaEm] = [
        fatura.empresaId!,
        new Date(Date.parse(naManhaDe(fatura.dataEmissao!)) + numeroDps * 60_000).toISOString(),
      ]
      return novaNota(rascunho, {
        id: `nota-${empresaId}-${numeroDps}`,
        faturaId: fatura.id,
        empresaId,
        clienteId: fatura.clienteId,
        numeroDps,
        criadaEm,
      })
    }
    return (historias.get(pronta) ?? SEM_SURPRESA)(nova, hoje)
  })
  const federal = prontas.findLast(({ fatura }) => ehDoOrgaoFederal(fatura))?.fatura
  return [
    ...notas.map(nota => documento('notas_fiscais', nota)),
    ...[...contadores].map(([id, ultimo]) => documento('notas_fiscais_contadores', { id, ultimo })),
    ...notas.filter(({ faturaId }) => faturaId === federal?.id).map(nota => pedidoDeExemplo(nota, federal!, hoje)),
  ]
}

export const parte: ParteDaDemonstracao = { depoisDe: ['faturamento', 'faturamento/fiscal'], gerar }
