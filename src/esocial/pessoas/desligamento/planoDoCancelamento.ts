/*
 * Decides whether a person's termination can be cancelled at the government, and returns a plan
 * with the blocks and warnings for it. Early exits carry a single block; otherwise the person's
 * events are narrowed to the current environment, the termination in force is found, and its
 * exclusions and later payments are checked. Nothing is read or written here: the result depends
 * on the input alone.
 */
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { estaEmAberto, temDiaMarcado } from '@/cadastro/esocial/situacoes'
import type { Dia } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import {
  aceitos,
  desligamentosAceitos,
  desligamentosEmVigor,
  diaDoDesligamento,
  doAmbiente,
  ESOCIAL_DESLIGADO,
  type EventoDaPessoa,
  estaACaminho,
  exclusoesDe,
  travaDoQueEstaEmVoo,
  ultimoRetorno,
} from '../vinculo'

export interface PlanoDoCancelamento {
  /**
   * Null when there is nothing to cancel; it stays filled when the exclusion was already accepted,
   * so the plan still shows which one it was.
   */
  desligamento: { id: string; dtDeslig: Dia; recibo: string | null } | null
  /**
   * True when an exclusion is on its way or accepted.
   */
  jaPedida: boolean
  travas: string[]
  avisos: string[]
  /**
   * True in production alone, and not on the early exits.
   */
  fichaVolta: boolean
}

interface Entrada {
  ambiente: AmbienteDoEsocial | undefined
  convivencia: boolean
  eventos: readonly EventoDaPessoa[]
}

const PAGAMENTO_DE_RESCISAO = 2

/**
 * A refusal with one reason. The accepted-exclusion case spreads it and puts the termination back
 * on top.
 */
const parar = (trava: string): PlanoDoCancelamento => ({
  desligamento: null,
  jaPedida: false,
  travas: [trava],
  avisos: [],
  fichaVolta: false,
})

/**
 * Runs when no termination is in force, so the order of the tests picks the message: an accepted
 * one still in the list was undone by a return, then come the open ones, then none at all.
 */
function porQueNaoHaOQueCancelar(eventos: readonly EventoDaPessoa[]): string {
  const [desfeito] = desligamentosAceitos(eventos)
  if (desfeito)
    return `A pessoa foi REINTEGRADA (S-2298 aceito, retorno em ${diaBr(ultimoRetorno(eventos))}): o desligamento de ${diaBr(diaDoDesligamento(desfeito))} teve efeito e foi desfeito pela reintegração. Ele não se cancela — a exclusão apagaria do governo a saída e as verbas da rescisão, que continuam devidas. Se a reintegração foi lançada por engano, o caminho é excluir a reintegração (S-3000 do S-2298, no detalhe do evento).`
  const abertos = eventos.filter(evento => evento.codigo === 'S-2299' && estaEmAberto(evento))
  // An event on its way but with a day set for sending is not waited for; it falls to the next
  // message, which says to discard it.
  if (abertos.some(evento => estaACaminho(evento) && !temDiaMarcado(evento)))
    return 'O desligamento está a caminho do governo: espere o retorno.'
  return abertos.length
    ? 'O desligamento ainda NÃO foi aceito pelo governo: descarte o rascunho (ou a recusa) na Central do eSocial — nada foi ao governo.'
    : 'Não há desligamento desta pessoa aceito neste ambiente.'
}

/** O pagamento de uma rescisão mais antiga, de quem voltou depois, não cita este desligamento. */
function travaDoPagamento(eventos: readonly EventoDaPessoa[], dtDeslig: Dia): string[] {
  // Months compare as text in year-month form. For a termination on 2024-03-15, a payment with
  // perRef 2024-01 is ignored and one with 2024-03 or later blocks. A payment without perRef takes
  // the termination's month, so it blocks too.
  const mes = dtDeslig.slice(0, 7)
  const meses = aceitos(eventos, 'S-1210')
    .filter(({ entrada }) =>
      entrada?.pagamentos?.some(
        ({ tpPgto, perRef = mes }) => Number(tpPgto) === PAGAMENTO_DE_RESCISAO && perRef >= mes,
      ),
    )
    .map(({ competencia }) => mesBr(competencia))
  if (!meses.length) return []
  return [
    `O pagamento da rescisão já foi ao governo (S-1210 de ${meses.join(', ')}) e ele cita este desligamento: retifique ou exclua esse pagamento antes, no Fechamento da Folha (com o mês fechado no governo, reabrindo antes). Depois volte aqui.`,
  ]
}

export function planoDoCancelamentoDoDesligamento({ ambiente, convivencia, ...pessoa }: Entrada): PlanoDoCancelamento {
  if (!ambiente || ambiente === 'desligado') return parar(ESOCIAL_DESLIGADO)
  if (ambiente === 'producao' && convivencia)
    return parar(
      'Esta empresa ainda manda o eSocial pelo sistema anterior: o desligamento no governo se desfaz por ele.',
    )
  // Must come before any search, or an event of another environment could pass for this
  // termination.
  const eventos = doAmbiente(pessoa.eventos, ambiente)
  const [evento] = desligamentosEmVigor(eventos)
  if (!evento) return parar(porQueNaoHaOQueCancelar(eventos))
  const dtDeslig = diaDoDesligamento(evento)
  const desligamento = { id: evento.id, dtDeslig, recibo: evento.recibo ?? null }
  const exclusoes = exclusoesDe(eventos, evento.id)
  // Tested before the other blocks, because an accepted exclusion leaves nothing to plan.
  if (exclusoes.some(({ situacao }) => situacao === 'aceito'))
    return { ...parar('A exclusão deste desligamento já foi aceita pelo governo.'), desligamento, jaPedida: true }
  // A request still in transit does not stop the plan: it comes back with jaPedida true, next to
  // whatever blocks exist.
  return {
    desligamento,
    jaPedida: exclusoes.some(estaACaminho),
    travas: [...travaDoQueEstaEmVoo(eventos), ...travaDoPagamento(eventos, dtDeslig)],
    avisos: [
      `Sem o desligamento, a pessoa volta a existir no governo depois de ${diaBr(dtDeslig)}: a folha de ${dtDeslig.slice(0, 7) || 'cada mês'} em diante tem de ir pelo Fechamento da Folha (é o que o governo cobra).`,
      'Se o desligamento TEVE efeito (saque do FGTS, seguro-desemprego, decisão judicial), o caminho é a reintegração (S-2298 — "Reintegrar", logo abaixo), não a exclusão.',
    ],
    fichaVolta: ambiente === 'producao',
  }
}
