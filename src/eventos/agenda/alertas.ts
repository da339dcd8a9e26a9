/*
 * Turns one event, its check-in numbers and a context of day, clock and people into warnings about
 * the night or its payment. A cancelled event takes a short path of its own; for the rest, a table
 * lists each possible warning with its condition, and only those that hold are kept. The functions
 * read nothing from outside and change none of their arguments, so the caller must pass complete
 * data: an unread check-in looks the same as an absence.
 */
import type { Prestador } from '@/cadastro/prestador'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { equipeNasVagas, type NumerosDoEvento } from '../noite/contasDaNoite'
import { acimaDasVagas, explicacaoDaEquipe, respostasDaEquipe } from '../noite/equipe'
import { fimPrevistoDoEvento, horaDaApresentacao, instanteDaHora } from '../noite/horasDaNoite'
import { VIGILANTE } from '../noite/textosDosLinks'
import { foiAoBanco, oQueEstranhar } from '../pagamentoDaPresenca'
import { fichaImpedida } from '../prestadores/fichaImpedida'
import { chegouDepoisDe } from '../quandoChegou'
import { foiPeloCpf } from '../semOReconhecimento'
import type { Evento } from '../tipos'

export interface AlertaDoEvento {
  /**
   * Event id, kind and day. A kind appears at most once per event, so the key is unique within a
   * list, and the same warning gets a new key the next day.
   */
  chave: string
  evento: string
  grave: boolean
  texto: string
  /** O que abre o que ele manda conferir. */
  gesto?: { id: string; rotulo: string }
}

/**
 * With an empty event name only the house is shown, without empty brackets.
 */
export const nomeDoEvento = ({ localNome, nome }: Pick<Evento, 'localNome' | 'nome'>): string =>
  nome ? `${localNome} (${nome})` : localNome

/**
 * Says whether the team should already have presented itself. An earlier day is enough by itself,
 * even with no call time. On the day the instant decides, and the call minute counts: for 21:00,
 * 20:59 gives false and 21:00 gives true. If the hour cannot be worked out, the day itself still
 * gives false.
 */
export function chamadaPassou(evento: Evento, hoje: Dia, agora: number): boolean {
  if (evento.data < hoje) return true
  const chamada = instanteDaHora(evento.data, horaDaApresentacao(evento))
  return evento.data === hoje && chamada !== null && agora >= chamada
}

/**
 * ISO days compare correctly as text. The expiry day is still valid: expiring on the 19th, it is
 * expired from the 20th on. A missing or malformed date is not expired; the 'sem-cnv' warning
 * handles it.
 */
export const cnvVencida = ({ cnvValidade }: Pick<Prestador, 'cnvValidade'>, hoje: Dia): boolean =>
  ehDiaIso(cnvValidade) && cnvValidade < hoje

interface Contexto {
  hoje: Dia
  agora: number
  pessoas: ReadonlyMap<string, Prestador>
  /** A quem não vê dinheiro, toda vaga chega sem preço. */
  veValores?: boolean
  /** De `noitesForaDaFatura`; falta a quem não vê valores. */
  foraDaFatura?: ReadonlyMap<string, string>
}

const nomes = (pessoas: readonly { nome: string }[]) => pessoas.map(p => p.nome).join(', ')

/** Quem a cancelou decidiu sobre a equipe que via na casa; de um tablet sem rede ainda chega quem lá estava. */
function alertasDaCancelada(evento: Evento, { ps }: NumerosDoEvento, { hoje }: Contexto): AlertaDoEvento[] {
  // Compares when the record arrived with the time of the cancellation. A check-in already known
  // by then was part of the decision, and one already sent to the bank is no longer pending, so
  // both are left out.
  const depois = ps.filter(p => chegouDepoisDe(p, evento.canceladoEm) && !foiAoBanco(p))
  if (!depois.length) return []
  const nome = nomeDoEvento(evento)
  return [
    {
      chave: `${evento.id}|cancelada|${hoje}`,
      evento: nome,
      grave: false,
      texto: `${nome}: ${depois.length} check-in(s) só chegaram depois do cancelamento, e não se pagam: ${depois.map(p => p.prestadorNome).join(', ')}. Se a equipe deve receber, reative o evento e encerre-o.`,
    },
  ]
}

/** O que ameaça uma noite ou o pagamento dela. */
export function alertasDoEvento(evento: Evento, numeros: NumerosDoEvento, contexto: Contexto): AlertaDoEvento[] {
  // Must come first: the warnings below assume a night that will happen or did happen, and would
  // ask a cancelled one for absent people or a signature.
  if (evento.status === 'Cancelado') return alertasDaCancelada(evento, numeros, contexto)
  const { hoje, agora, pessoas, veValores = false, foraDaFatura } = contexto
  const { ps, dentro, faltantes, foraDaEscala, semTarifa } = numeros
  const aberta = !evento.encerradoEm
  const passou = chamadaPassou(evento, hoje, agora)
  const chamada = horaDaApresentacao(evento)
  const fim = fimPrevistoDoEvento(evento)
  const respostas = respostasDaEquipe(evento)
  const { vagasAbertas, explica } = explicacaoDaEquipe(evento)
  const recusas = respostas.recusados
  const sobram = acimaDasVagas(evento)
  // Only people with a record that lists the guard function pass, which is what makes the non-null
  // assertions on the next two lines hold.
  const vigilantes = equipeNasVagas(evento).filter(e => pessoas.get(e.prestadorId)?.funcoes?.includes(VIGILANTE))
  const vencidos = vigilantes.filter(e => cnvVencida(pessoas.get(e.prestadorId)!, hoje))
  const semCnv = vigilantes.filter(e => !ehDiaIso(pessoas.get(e.prestadorId)!.cnvValidade))
  // Whoever has already checked in is past the door, so the warning about being kept out no longer
  // applies to them.
  const vieram = new Set(ps.map(p => p.prestadorId))
  const impedidos = equipeNasVagas(evento).filter(e => {
    const ficha = pessoas.get(e.prestadorId)
    return !vieram.has(e.prestadorId) && ficha && fichaImpedida(ficha)
  })
  // The reason counts only after the house has signed and while no invoice was generated. Without
  // a stated reason the value is falsy and no warning appears.
  const semFatura = evento.assinaturaLocal && !evento.faturamentoAuto?.gerada ? evento.faturamentoAuto?.motivo : ''
  const chegaram = ps.filter(p => oQueEstranhar(p).length)
  const depoisDe = (em: string | null | undefined) => chegaram.some(p => chegouDepoisDe(p, em))
  // One record that arrived after the closing is enough to change the wording for the whole group;
  // the signature sentence follows the same rule.
  const momento = depoisDe(evento.encerradoEm) ? 'depois do fechamento' : 'depois'
  const semElas = depoisDe(evento.assinaturaLocal?.em) ? ' A casa já tinha assinado o termo.' : ''
  // Payments that left in a cancelled remittance and have not gone to the bank again since.
  const deCanceladas = ps.filter(p => p.arquivoCancelado && !foiAoBanco(p))
  const porCpf = ps.filter(foiPeloCpf).length
  // A key of blanks counts as missing, and so does a person with no record at all. It looks at
  // those who came, not at the roster, since only they are to be paid.
  const semPix = ps.filter(p => !pessoas.get(p.prestadorId)?.pixChave?.trim()).length
  const temEquipe = evento.escalados.length > 0

  // All texts are built before the conditions are applied, so each must also work when its
  // condition is false; that is why some fall back to '—' or ''. The order of the rows is the
  // order shown within the same gravity, and the tests compare it. Rows may overlap: with a call
  // at 21:00 and nobody in at 21:30, both 'faltantes' and 'sem-checkin' appear.
  const possiveis: [especie: string, grave: boolean, quando: boolean, texto: string][] = [
    [
      'faltantes',
      true,
      passou && aberta && faltantes.length > 0,
      `a equipe devia se apresentar às ${chamada || '—'} e ${faltantes.length} escalado(s) NÃO apareceram — ${nomes(faltantes)}.`,
    ],
    [
      'sem-checkin',
      true,
      passou && aberta && !!chamada && !ps.length,
      `passou do horário de apresentação (${chamada}) e NENHUM check-in foi feito. O tablet está no local?`,
    ],
    [
      'sem-saida',
      false,
      !!evento.horaFim && fim !== null && agora > fim && dentro > 0,
      `${dentro} pessoa(s) sem CHECK-OUT depois do fim previsto (${evento.horaFim}).`,
    ],
    [
      'extras',
      false,
      foraDaEscala.length > 0,
      `${foraDaEscala.length} pessoa(s) trabalharam FORA da escala — confira antes de pagar.`,
    ],
    [
      'chegou-depois',
      false,
      chegaram.length > 0,
      `${chegaram.length === 1 ? `1 registro chegou ${momento} e pede` : `${chegaram.length} registros chegaram ${momento} e pedem`} conferência antes de pagar: ${chegaram.map(p => p.prestadorNome).join(', ')}.${semElas}`,
    ],
    [
      'remessa-cancelada',
      false,
      deCanceladas.length > 0,
      `${pluralizar(deCanceladas.length, 'diária saiu', 'diárias saíram')} de uma remessa cancelada — antes de pagar de novo, confira no banco que ele não as pagou.`,
    ],
    [
      'por-cpf',
      false,
      porCpf > 0,
      `${porCpf} registro(s) pelo CPF (câmera não reconheceu) — confira as FOTOS no relatório interno antes de pagar.`,
    ],
    [
      'sem-confirmar',
      false,
      aberta && !passou && temEquipe && respostas.semResposta > 0,
      `${respostas.semResposta} de ${respostas.total} escalado(s) ainda NÃO confirmaram presença — cobre a resposta antes do dia.`,
    ],
    [
      'recusas',
      true,
      aberta && temEquipe && recusas > 0 && vagasAbertas > 0 && !ps.length,
      `${explica.abertas} (${recusas === 1 ? '1 recusou o convite e não foi reposto' : `${recusas} recusaram o convite e não foram repostos`}.)`,
    ],
    ['sobram', true, aberta && !ps.length && !!sobram, sobram ?? ''],
    [
      'impedidos',
      true,
      aberta && impedidos.length > 0,
      `${nomes(impedidos)} com o cadastro bloqueado ou inativo — a porta não deixa entrar.`,
    ],
    [
      'cnv',
      true,
      vencidos.length > 0,
      `${nomes(vencidos)} com CNV VENCIDA — vigilante não pode trabalhar (fiscalização da PF).`,
    ],
    [
      'sem-cnv',
      true,
      semCnv.length > 0,
      `${nomes(semCnv)} escalado(s) como VIGILANTE sem CNV no cadastro — regularize antes do evento (a PF pede o documento).`,
    ],
    ['sem-pix', false, semPix > 0, `${semPix} pessoa(s) sem chave PIX no cadastro — ficam de fora da remessa.`],
    [
      'sem-aceite',
      true,
      !aberta && !evento.assinaturaLocal,
      'evento ENCERRADO sem a assinatura do responsável — sem o aceite não dá para faturar.',
    ],
    [
      'sem-tarifa',
      true,
      veValores && semTarifa.length > 0,
      `a casa não é cobrada por ${semTarifa.map(p => `${p.prestadorNome} (${p.funcao})`).join(', ')}: a função não tem vaga com preço neste evento. Acrescente a vaga, ou corrija a função.`,
    ],
    ['fora-da-fatura', true, !!foraDaFatura?.has(evento.id), foraDaFatura?.get(evento.id) ?? ''],
    ['sem-fatura', true, !!semFatura, `a casa assinou, e a fatura NÃO foi emitida: ${semFatura}`],
  ]
  const nome = nomeDoEvento(evento)
  // Only the rows whose condition holds become alerts. Spreading false adds nothing, so gesto
  // exists on the CPF warning alone and is absent, not undefined, on the others.
  return possiveis
    .filter(([, , quando]) => quando)
    .map(([especie, grave, , texto]) => ({
      chave: `${evento.id}|${especie}|${hoje}`,
      evento: nome,
      grave,
      texto: `${nome}: ${texto}`,
      ...(especie === 'por-cpf' && { gesto: { id: 'porta', rotulo: 'Ver as fotos' } }),
    }))
}

/**
 * toSorted returns a new array and leaves the one received as it was. It is stable, so alerts of
 * equal gravity keep their order: not grave, grave A, grave B becomes A, B, not grave.
 */
export const gravesPrimeiro = (alertas: readonly AlertaDoEvento[]): AlertaDoEvento[] =>
  alertas.toSorted((a, b) => Number(b.grave) - Number(a.grave))
