/*
 * Builds the demonstration service notes from the demonstration invoices. `gerar` keeps the issued
 * or paid invoices that have an issue date and no outside note number, sorts them by that date and
 * drafts each one through `previaDaNota`. Each draft without a blocking problem goes to a
 * `Historia`, which asks for fresh notes and gives them their outcome. The numbering counters are
 * shared by the whole run, so the processing order decides the numbers. The result holds the notes
 * and then one counter document per numbering sequence.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { naManhaDe, QUEM_FATURA } from '../demonstracao/historia'
import { lerServicosFiscais } from '../fiscal/lerServicosFiscais'
import type { Fatura, NotaFiscalServico as Nota } from '../tipos'
import { type ListasDaNota, previaDaNota } from './contextoDaNota'
import { autorizacaoSimulada, contadorDaDps, novaNota } from './novaNota'
import { bloqueia } from './problemas'

/** O que aconteceu com as notas de uma fatura; cada `nova()` gasta um número. */
type Historia = (nova: () => Nota, hoje: Dia) => Nota[]

const autorizada = (nota: Nota): Nota => ({
  ...nota,
  ...autorizacaoSimulada(nota, nota.criadaEm),
  situacao: 'autorizada',
})

/**
 * Starts from an authorised note, so the authorisation fields stay on it. `desfecho` is spread
 * last because its `situacao` has to replace 'autorizada'.
 */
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
  // The old note must be created first: it takes the lower number, and its `id` and `chaveAcesso`
  // are what the new one points to.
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

/**
 * Position matters: entry `i` goes to the invoice `i` places after the start of the recent window.
 */
const COM_HISTORIA: Historia[] = [
  (nova, hoje) => [
    comCancelamento(nova(), somarDias(hoje, -12), { situacao: 'cancelamento_indeferido', negadoPor: 'prefeitura' }),
  ],
  nova => {
    // Held in a variable because the cancellation day is cut from this same note's `criadaEm`.
    const primeira = nova()
    return [comCancelamento(primeira, primeira.criadaEm.slice(0, 10), { situacao: 'cancelada' }), autorizada(nova())]
  },
  substituida,
  nova => [rejeitada(nova()), autorizada(nova())],
]

const SEM_SURPRESA: Historia = nova => [autorizada(nova())]

/** Uma nota simulada para cada fatura que não teve a sua emitida fora. As que deram trabalho já se resolveram. */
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
      // The draft is made as if today were the issue date. Returning an empty list makes `flatMap`
      // drop the invoice.
      const { rascunho, problemas } = previaDaNota(fatura, { ...listas, hoje: fatura.dataEmissao! })
      return rascunho && !problemas.some(bloqueia) ? { fatura, rascunho } : []
    })
  // A lista abre nos últimos três meses, e é neles que cada situação tem de aparecer.
  const velha = prontas.findIndex(({ fatura }) => fatura.dataEmissao! >= somarDias(hoje, -85))
  // If the window starts at index 40, invoices 40 to 43 get the four stories. The keys are the
  // objects themselves, so the lookup below must use the same `prontas` entries.
  const historias = new Map(COM_HISTORIA.map((historia, i) => [prontas[velha + i], historia] as const))
  const contadores = new Map<string, number>()
  const notas = prontas.flatMap(pronta => {
    const { fatura, rascunho } = pronta
    const nova = () => {
      // An unused sequence starts at 1. The counter is stored before the note is built, so a
      // second `nova()` in the same story gets the next number.
      const numeroDps = (contadores.get(contadorDaDps(rascunho)) ?? 0) + 1
      contadores.set(contadorDaDps(rascunho), numeroDps)
      // Number 3 is created three minutes after the morning time of the issue date, which keeps
      // notes of one day apart.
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
  return [
    ...notas.map(nota => documento('notas_fiscais', nota)),
    ...[...contadores].map(([id, ultimo]) => documento('notas_fiscais_contadores', { id, ultimo })),
  ]
}

export const parte: ParteDaDemonstracao = { depoisDe: ['faturamento', 'faturamento/fiscal'], gerar }
