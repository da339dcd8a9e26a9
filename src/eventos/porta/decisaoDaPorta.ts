/*
 * Decides what happens when an identified person asks to enter or leave an event: let in, let out,
 * offer a swap that needs authorisation, or refuse with a reason code and a sentence.
 * decidirNaPorta runs its checks in a fixed order and the first one that settles the matter
 * returns, so the order also chooses which reason the person sees. The person's record comes
 * first, then what they already did tonight, then the device's position, and last the exit time or
 * the team. The time and the presences arrive in QuemEstaNaPorta, which the helpers receive whole.
 */
import type { Prestador } from '@/cadastro/prestador'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { Posicao } from '@/data/mapa/posicao'
import { primeiroNome } from '@/data/texto/basico'
import { seloDoGps } from '@/ponto/bater/seloDoGps'
import { semSaida } from '../encerrar/transicoes'
import { equipeNasVagas } from '../noite/contasDaNoite'
import { explicacaoDaEquipe } from '../noite/equipe'
import { fichaImpedida } from '../prestadores/fichaImpedida'
import { serveNaFuncao } from '../prestadores/funcoesDaFicha'
import type { CercaDaCasa, Escalado, Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { quandoLiberaASaida } from './noitesDaPorta'
import type { AcaoNaPorta, MotivoDaPessoa } from './tentativas'

export interface QuemEstaNaPorta {
  acao: AcaoNaPorta
  pessoa: Prestador
  evento: Evento
  /** As desta noite. */
  presencas: readonly PresencaDeEvento[]
  cerca: CercaDaCasa | null | undefined
  posicao: (Posicao & { precisaoM?: number }) | null
  /** No relógio acertado pelo servidor. */
  agora: number
  barraCnvVencida: boolean
}

export type DecisaoDaPorta =
  | { decisao: 'entrar'; escalado: Escalado; cnvVencida: boolean }
  | { decisao: 'sair'; presenca: PresencaDeEvento }
  /** Não está na equipe, mas há lugar: entra se alguém autorizar. */
  | { decisao: 'trocar'; faltam: Escalado[]; vagas: string[] }
  | { decisao: 'negar'; motivo: MotivoDaPessoa; frase: string; detalhe?: string }

/**
 * The detail key is left out, not set to undefined, when there is no detail or it is empty.
 */
const negar = (motivo: MotivoDaPessoa, frase: string, detalhe?: string): DecisaoDaPorta => ({
  decisao: 'negar',
  motivo,
  frase,
  ...(detalhe && { detalhe }),
})

/**
 * Other functions never count as expired, and neither does a missing date. The dates are compared
 * as text, which needs year-first days on both sides: a card valid to 2026-10-20 still passes on
 * that day and fails from 2026-10-21.
 */
export const cnvVencida = (funcao: string, { cnvValidade }: Pick<Prestador, 'cnvValidade'>, agora: number): boolean =>
  funcao === 'Vigilante' && !!cnvValidade && cnvValidade < diaNoFuso(agora)

const frasesDaLista = (nomes: readonly string[]) => nomes.join(' e ')

/** As funções da pessoa que o evento tem, e que já estão completas. */
const funcoesPreenchidas = ({ vagas }: Evento, { funcoes = [] }: Prestador, abertas: readonly string[]): string[] =>
  funcoes.filter(funcao => vagas.some(v => v.funcao === funcao && v.quantidade > 0) && !abertas.includes(funcao))

/** Diz a quem não está na equipe por que não entra, quando não falta ninguém. */
function textoForaDaEscala(nome: string, seOfereceu: boolean, preenchidas: readonly string[]): string {
  const primeiro = primeiroNome(nome)
  const comeco = seOfereceu
    ? `${primeiro}, você se ofereceu para este evento, mas não foi escalado(a)`
    : `${primeiro}, você não está na escala`
  // With ['Segurança'] filled, the cause names that function; with an empty list it says the event
  // has no place for the person's function.
  const causa = preenchidas.length
    ? `as vagas de ${frasesDaLista(preenchidas)} já estão todas preenchidas`
    : 'este evento não tem vaga da sua função'
  return `${comeco}: ${causa}, e não há ninguém faltando para substituir. Fale com o coordenador.`
}

/**
 * Expects someone who holds no place in the team. A swap is offered if a team member has not
 * arrived or an open function suits the person; otherwise the refusal explains why neither exists.
 */
function decidirForaDaEquipe({ pessoa, evento, presencas }: QuemEstaNaPorta): DecisaoDaPorta {
  const chegaram = new Set(presencas.map(({ prestadorId }) => prestadorId))
  // One presence is enough to count as arrived, even if that person has since left.
  const faltam = equipeNasVagas(evento).filter(e => e.prestadorId !== pessoa.id && !chegaram.has(e.prestadorId))
  const abertas = explicacaoDaEquipe(evento).abertasPorFuncao.map(({ funcao }) => funcao)
  const vagas = abertas.filter(funcao => serveNaFuncao(pessoa, funcao))
  if (faltam.length || vagas.length) {
    // Closing the roster matters only here, when there was a place to offer. With no place, the
    // more specific reasons below are given instead.
    if (!evento.escalaFechadaEm) return { decisao: 'trocar', faltam, vagas }
    const frase = `${primeiroNome(pessoa.nome)}, a escala deste evento foi fechada pela coordenação. Fale com o coordenador.`
    return negar('escala_fechada', frase)
  }
  const seOfereceu = !!evento.disponiveis?.some(({ prestadorId }) => prestadorId === pessoa.id)
  const preenchidas = funcoesPreenchidas(evento, pessoa, abertas)
  // Having volunteered outranks filled places, so a volunteer whose function is full gets
  // 'disponivel_nao_escalado' while the sentence still mentions the full places.
  const motivo = seOfereceu ? 'disponivel_nao_escalado' : preenchidas.length ? 'vagas_preenchidas' : 'fora_da_escala'
  return negar(motivo, textoForaDaEscala(pessoa.nome, seOfereceu, preenchidas))
}

/** O que já aconteceu com a pessoa nesta noite e impede o que ela pede agora. */
function jaPassou({ acao, pessoa }: QuemEstaNaPorta, presenca: PresencaDeEvento | undefined): DecisaoDaPorta | null {
  const nome = primeiroNome(pessoa.nome)
  if (!presenca)
    return acao === 'entrada'
      ? null
      : negar(
          'checkout_sem_checkin',
          `${nome}, você ainda não fez o check-in neste evento. Toque em CHECK-IN (verde), ou fale com o coordenador.`,
        )
  // A finished presence refuses both actions, so nobody re-enters on the same night after checking
  // out.
  if (!semSaida(presenca))
    return negar('ja_fez_checkout', `${nome}, você já fez o check-in e o check-out deste evento.`)
  if (acao === 'saida') return null
  const frase = `${nome}, você já fez o check-in às ${horaDoInstante(presenca.entradaEm)}. Para SAIR, toque em CHECK-OUT (azul).`
  return negar('ja_fez_checkin', frase)
}

/** O que a porta faz com quem se identificou: a mesma resposta no tablet da casa e no check-in da central. */
export function decidirNaPorta(quem: QuemEstaNaPorta): DecisaoDaPorta {
  const { acao, pessoa, evento, presencas, cerca, posicao, agora, barraCnvVencida } = quem
  const impedida = fichaImpedida(pessoa)
  // This comes before the action is looked at, so a barred record stops check-out as well as
  // check-in.
  if (impedida) return negar(impedida.motivo, impedida.frase)

  const presenca = presencas.find(({ prestadorId }) => prestadorId === pessoa.id)
  const passou = jaPassou(quem, presenca)
  // Running this before the position check means a repeated tap is explained as such, even on a
  // device outside the area.
  if (passou) return passou

  const { bloquear, distanciaM } = seloDoGps(posicao, cerca)
  if (bloquear)
    return negar(
      'fora_da_cerca',
      `Este aparelho está fora da área do local (a ${distanciaM} m). Leve-o para a porta da casa e tente de novo.`,
      `a ${distanciaM} m do local`,
    )

  const nome = primeiroNome(pessoa.nome)
  // Leaving skips the team and CNV checks: whoever has an open presence can check out even if no
  // longer in the team.
  if (acao === 'saida') {
    const libera = quandoLiberaASaida(evento)
    // The assertion holds because jaPassou has already refused a check-out without a presence. A
    // null release time means no waiting, and the exact release instant is already allowed.
    if (libera === null || agora >= libera) return { decisao: 'sair', presenca: presenca! }
    const frase = `${nome}, o check-out só é liberado às ${horaDoInstante(libera)}. Se precisa sair antes, fale com o coordenador.`
    return negar('checkout_antes_da_hora', frase, `liberado às ${horaDoInstante(libera)}`)
  }

  const escalado = equipeNasVagas(evento).find(({ prestadorId }) => prestadorId === pessoa.id)
  if (!escalado) return decidirForaDaEquipe(quem)
  const vencida = cnvVencida(escalado.funcao, pessoa, agora)
  // When barraCnvVencida is false the person enters, but the decision carries cnvVencida as true
  // so the caller can still tell.
  if (!vencida || !barraCnvVencida) return { decisao: 'entrar', escalado, cnvVencida: vencida }
  const venceu = `CNV venceu em ${diaBr(pessoa.cnvValidade)}`
  return negar(
    'cnv_vencida',
    `${nome}, sua ${venceu}: vigilante não trabalha com ela vencida. Fale com o coordenador.`,
    venceu,
  )
}
