/*
 * Builds the example service orders for the demonstration data. Each case names a template, a post
 * and a list of moves; the generator opens the order with the same assembly function as the form
 * and replays the moves through the real transition rules, so the examples cannot reach a state
 * those rules refuse. Photos travel beside each order until the end. Only when all orders exist
 * are they sorted, numbered per year and turned into documents, together with the counters that
 * hold the last number used.
 */
import { Instante } from '@nuvem/comum/valores'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { instanteNoFuso } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import {
  type Acervo,
  type DocumentoDeExemplo,
  documento,
  type FotoDeExemplo,
  type ParteDaDemonstracao,
} from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { modelosDeOrdem } from '../plano/modelosDeOrdem'
import { type CadastrosDaOrdem, montarOrdem } from './formulario/montarOrdem'
import {
  type AceiteDaOrdem,
  anoDaOrdem,
  NUMEROS_DAS_ORDENS,
  numeroDaOrdem,
  type OrdemNova,
  type OrdemServico,
  type PassagemDaOrdem,
  passarOrdem,
  proximaRecorrencia,
} from './ordemDeServico'

/**
 * In milliseconds, to be added to instants; the week below is in hours, 168, because deadlines in
 * the cases are given in hours.
 */
const HORA = 3_600_000
const UMA_SEMANA = 7 * 24
const AUTOR = QUEM_ENTRA.operacoes
const quemFaz = { porUid: AUTOR.uid, por: AUTOR.nome }

/**
 * The author and the time are left out because the replay fills them in: the same person
 * throughout, the time from the hours.
 */
type Passo = Omit<PassagemDaOrdem, 'em' | 'porUid' | 'por'> & {
  /** Depois da abertura. */
  horas: number
}

interface Caso {
  modelo: string
  titulo: string
  posto: string
  /**
   * Counted back from the day of generation, so the examples keep their age whenever they are
   * generated. Zero also changes the opening hour.
   */
  diasAtras: number
  prioridade?: OrdemNova['prioridade']
  recorrenciaDias?: number
  /** Sem ele, o do modelo. */
  horasDePrazo?: number
  /**
   * Applied in sequence, each to the result of the one before. The hours count from the opening,
   * not from the previous move, so they should grow along the list.
   */
  passos: readonly Passo[]
}

const ACEITE = { documento: '', cargo: 'Síndica', observacao: '', assinaturaUrl: null }
/**
 * The moment stays empty here and is filled in when the move is replayed, since it depends on the
 * date of the order.
 */
const aceitePor = (nome: string, nota: number): AceiteDaOrdem => ({
  ...ACEITE,
  nome,
  nota,
  em: '',
  colhidoPor: { uid: AUTOR.uid, nome: AUTOR.nome },
  semAssinaturaPorque: 'Assinou na via de papel que fica na portaria',
})
/**
 * Shared by the cases that get as far as execution: started two hours after opening, handed over
 * after six unless a case overrides the hours.
 */
const inicia = { para: 'execucao', horas: 2 } as const
const entrega = { para: 'aceite', horas: 6 } as const

/** Uma ordem em cada etapa, uma atrasada, e a poda de toda semana. */
const CASOS: readonly Caso[] = [
  {
    modelo: 'jardinagem',
    titulo: 'Poda e corte da grama',
    posto: 'Áreas Comuns',
    diasAtras: 8,
    recorrenciaDias: 7,
    passos: [inicia, entrega, { para: 'concluida', horas: 9, aceite: aceitePor('Lúcia Amaral', 5) }],
  },
  {
    modelo: 'manutencao-corretiva',
    titulo: 'Portão da garagem não fecha',
    posto: 'Garagem',
    diasAtras: 5,
    prioridade: 'urgente',
    passos: [inicia, entrega, { para: 'concluida', horas: 30, aceite: aceitePor('Jorge Prado', 4) }],
  },
  {
    modelo: 'manutencao-preventiva',
    titulo: 'Revisão do gerador',
    posto: 'Emergência',
    diasAtras: 12,
    horasDePrazo: 3,
    passos: [inicia, { ...entrega, horas: 20 }, { para: 'concluida', horas: 22, aceite: aceitePor('Renata Sales', 3) }],
  },
  {
    modelo: 'limpeza-conservacao',
    titulo: 'Lavagem do pátio de carga',
    posto: 'Pátio de Cargas',
    diasAtras: 0,
    horasDePrazo: UMA_SEMANA,
    passos: [],
  },
  {
    modelo: 'brigada-emergencia',
    titulo: 'Brigada para a feira de fim de semana',
    posto: 'Brigada de Incêndio',
    diasAtras: 1,
    horasDePrazo: UMA_SEMANA,
    passos: [{ para: 'agendada', horas: 1 }],
  },
  {
    modelo: 'manutencao-corretiva',
    titulo: 'Infiltração no vestiário',
    posto: 'Vestiários e Refeitório',
    diasAtras: 6,
    prioridade: 'alta',
    passos: [inicia],
  },
  {
    modelo: 'manutencao-preventiva',
    titulo: 'Recarga dos extintores',
    posto: 'Brigada da Torre',
    diasAtras: 1,
    passos: [inicia, { para: 'pausada', horas: 4, motivo: 'Falta de material ou peça' }],
  },
  {
    modelo: 'limpeza-conservacao',
    titulo: 'Limpeza pós-obra do salão',
    posto: 'Praça de Alimentação',
    diasAtras: 1,
    passos: [inicia, entrega],
  },
  {
    modelo: 'jardinagem',
    titulo: 'Replantio dos canteiros da entrada',
    posto: 'Estacionamento',
    diasAtras: 4,
    horasDePrazo: UMA_SEMANA,
    passos: [inicia, entrega, { para: 'recusada', horas: 8, motivo: 'Faltou repor as mudas secas do lado da rua.' }],
  },
  {
    modelo: 'manutencao-corretiva',
    titulo: 'Interfone da torre B mudo',
    posto: 'Portaria Social',
    diasAtras: 3,
    horasDePrazo: UMA_SEMANA,
    passos: [
      inicia,
      entrega,
      { para: 'concluida', horas: 7, aceite: aceitePor('Davi Rocha', 2) },
      { para: 'reaberta', horas: 20, motivo: 'Voltou a falhar no dia seguinte.' },
    ],
  },
  {
    modelo: 'vigilancia-desarmada',
    titulo: 'Reforço de vigilância no feriado',
    posto: 'Portão Norte',
    diasAtras: 9,
    passos: [{ para: 'cancelada', horas: 3, motivo: 'O cliente adiou o evento.' }],
  },
]

/**
 * An order under construction with the image files that its evidence cites.
 */
interface Aberta {
  ordem: OrdemServico
  fotos: FotoDeExemplo[]
}

/**
 * The number stays empty because it depends on the position among all the orders, known only at
 * the end. The opening entry is what guarantees that the history is never empty.
 */
const abrir = (nova: OrdemNova, id: string): OrdemServico => ({
  ...nova,
  id,
  numero: '',
  historico: [{ em: nova.abertaEm, ...quemFaz, acao: 'Ordem aberta', texto: '' }],
})

/** O que a equipe faz no local: confere, fotografa e responde o que o modelo pergunta. */
function trabalhar({ ordem, fotos }: Aberta, em: string, ambiente: string): Aberta {
  // The index gives both the id and the file name: e0 is the photo before, e1 the one after.
  const evidencias = (['antes', 'depois'] as const).map((momento, i) => {
    const url = `orgs/${ambiente}/ordens_servico/${ordem.id}/e${i}.jpg`
    // Adds to the list received, which the returned object goes on sharing, so file and evidence
    // always carry the same path.
    fotos.push({ caminho: url, bytes: fotoDeExemplo(url) })
    return { id: `e${i}`, url, momento, legenda: '', em, por: AUTOR.nome }
  })
  return { fotos, ordem: { ...ordem, evidencias, checklist: ordem.checklist.map(item => ({ ...item, feito: true })) } }
}

/**
 * Replays one move and returns a new order, with the transition's changes and its history entry
 * added.
 */
function passar(aberta: Aberta, { horas, ...passo }: Passo, abertaMs: number, ambiente: string): Aberta {
  // A move at 30 hours on an order opened at 08:00 falls at 14:00 on the next day, barring a clock
  // change.
  const em = new Date(abertaMs + horas * HORA).toISOString()
  // The work is filled in just before the handover, so the transition sees the checklist ticked
  // and the photos in place.
  const pronta = passo.para === 'aceite' ? trabalhar(aberta, em, ambiente) : aberta
  const aceite = passo.aceite && { ...passo.aceite, em }
  const passada = passarOrdem(pronta.ordem, { ...passo, ...(aceite && { aceite }), em, ...quemFaz })
  // A refused move stops the whole generation, naming the order and the reason, instead of leaving
  // an example in the wrong stage.
  if (passada.recusa !== null) throw new Error(`${pronta.ordem.titulo}: ${passada.recusa}`)
  const historico = [...pronta.ordem.historico, passada.fato]
  // The patch goes over the prepared order, not the one received; otherwise the ticks and photos
  // would be lost.
  return { fotos: pronta.fotos, ordem: { ...pronta.ordem, ...passada.patch, historico } }
}

function gerar(hoje: Dia, acervo: Acervo, ambiente: string): DocumentoDeExemplo[] {
  // Read from the records that other parts have generated. Only active contracts are offered to
  // the assembly.
  const cadastros: CadastrosDaOrdem = {
    contratos: acervo<Contrato>('contratos').filter(({ status }) => status === 'Ativo'),
    postos: acervo<Posto>('postos'),
    clientes: acervo<Cliente>('clientes'),
    lotacoes: acervo<Lotacao>('escalas'),
    pessoas: acervo<Funcionario>('funcionarios'),
    modelos: modelosDeOrdem([]),
  }
  const feitas = CASOS.flatMap((caso, i): Aberta[] => {
    const [ano, mes, dia] = somarDias(hoje, -caso.diasAtras).split('-').map(Number) as [number, number, number]
    // Older orders open at 8 in the morning. One from today opens at midnight, as 8 o'clock could
    // still lie in the future.
    const abertaMs = +instanteNoFuso(ano, mes, dia, caso.diasAtras ? 8 : 0)
    // The post is found by its exact name; when none matches, the order is assembled with no
    // contract.
    const contratoId = cadastros.postos.find(({ nome }) => nome === caso.posto)?.contratoId ?? ''
    const montada = montarOrdem({ contratoId, modeloId: caso.modelo }, cadastros, abertaMs)
    // Every question gets an entry: the first option if there are options, "Sim" for a yes-or-no
    // question, otherwise empty text.
    const respostas = Object.fromEntries(
      montada.campos.map(({ id, tipo, opcoes }) => [id, opcoes[0] ?? (tipo === 'sim-nao' ? 'Sim' : '')]),
    )
    // The assembled order comes first so the case can override it. The deadline is replaced only
    // when the case gives hours: the generator review, with 3, is due three hours after opening.
    const nova: OrdemNova = {
      ...montada,
      respostas,
      titulo: caso.titulo,
      prioridade: caso.prioridade ?? 'normal',
      recorrenciaDias: caso.recorrenciaDias ?? null,
      ...(caso.horasDePrazo && { fimPrevisto: new Date(abertaMs + caso.horasDePrazo * HORA).toISOString() }),
    }
    const id = `ordem-${i + 1}`
    // A case without moves returns the freshly opened order untouched.
    const feita = caso.passos.reduce<Aberta>((aberta, passo) => passar(aberta, passo, abertaMs, ambiente), {
      ordem: abrir(nova, id),
      fotos: [],
    })
    // Only an order that ends concluded is asked for a successor; one concluded and then reopened
    // is not.
    const proxima = feita.ordem.situacao === 'concluida' && proximaRecorrencia(feita.ordem, feita.ordem.concluidaEm)
    if (!proxima) return [feita]
    const idDaProxima = `${id}-proxima`
    // The link is set before numbering, which uses it to tell the successor where it came from.
    feita.ordem.proximaOsId = idDaProxima
    return [feita, { ordem: abrir(proxima, idDaProxima), fotos: [] }]
  })

  // Numeradas na ordem em que se abriram, dentro de cada ano.
  const ultimos = new Map<string, number>()
  // Keyed by the id of the successor, with the number of the order that gave rise to it.
  const anteriores = new Map<string, string>()
  const ordens = feitas
    .sort((a, b) => a.ordem.abertaEm.localeCompare(b.ordem.abertaEm))
    .map(({ ordem, fotos }) => {
      // Each year has its own count starting at 1, so orders from either side of a new year do not
      // share a sequence.
      const ano = anoDaOrdem(ordem)
      const n = (ultimos.get(ano) ?? 0) + 1
      ultimos.set(ano, n)
      const numero = numeroDaOrdem(ano, n)
      // Works because the earlier order is visited first: its number must be recorded before the
      // successor looks it up.
      if (ordem.proximaOsId) anteriores.set(ordem.proximaOsId, numero)
      const [aberta, ...depois] = ordem.historico
      const texto = anteriores.has(ordem.id) ? `Recorrente de ${anteriores.get(ordem.id)}` : ''
      const quando = Instante.deMillis(Date.parse(ordem.historico.at(-1)!.em))
      // Only the opening entry is rewritten, to cite the order it repeats; later entries keep
      // their text.
      const historico = [{ ...aberta!, texto }, ...depois]
      const numerada = { ...ordem, numero, historico, criadoEm: quando, atualizadoEm: quando }
      return { ...documento('ordens_servico', numerada), arquivo: fotos }
    })
  // The counters go along so that each year's last number is stored beside the orders. If a year
  // received 12 orders, its document holds n = 12.
  return [...ordens, ...[...ultimos].map(([id, n]) => documento(NUMEROS_DAS_ORDENS, { id, n }))]
}

/**
 * Names the parts whose records the generator looks up: posts, contracts, clients, people and
 * assignments.
 */
export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro', 'escalas', 'faturamento/contratos'], gerar }
