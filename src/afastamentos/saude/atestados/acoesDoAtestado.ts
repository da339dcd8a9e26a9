import { lerCid } from '@/afastamentos/atestado'
import { gravarSaudeDaAusencia } from '@/afastamentos/ausencias/saudeDaAusencia'
import { lerFaltasAMao, tirarFaltasAMao } from '@/afastamentos/faltasAMao'
import type { SaudeDaAusencia } from '@/afastamentos/tipos'
import { ehDiaIso } from '@/data/calendario/dias'
import { agoraEmISO, diaNoFuso, horaDoInstante, instanteNoFuso, paraMs } from '@/data/calendario/fuso'
import { AUSENCIAS, mudarDiasDeAusencia } from '@/data/gravacao/ausencias'
import { apagarEmLote } from '@/data/gravacao/lote'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { avisoDeQuemAindaCobre } from '@/escalas/agenda/cobrir/quemAindaCobre'
import { type Ausencia, datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { motivoDaAusencia } from '@/escalas/jornada/motivosDeAusencia'
import { confirmarSeMesFechado } from '@/escalas/mesFechado/confirmarSeMesFechado'
import type { QuemPaga } from '@/escalas/mesFechado/mesFechado'
import { type GrupoDeAtestado, primeiroValor } from './grupoDeAtestado'

/* Cada ação devolve a frase do que fez, ou nulo quando a pessoa desistiu; o que impede, ela lança. */

export const MINIMO_DO_MOTIVO = 5

export interface AtestadoAberto {
  atestado: GrupoDeAtestado
  /** Todos os dias dele; nulo enquanto não chegaram. */
  dias: readonly Ausencia[] | null
  quemPaga: QuemPaga
  leSaude: boolean
  saude: SaudeDaAusencia | undefined
}

function diasDe({ dias }: AtestadoAberto): readonly Ausencia[] {
  if (!dias) throw new Error('Ainda carregando todos os dias deste atestado — tente de novo em instantes.')
  return dias
}

const seguirComOMes = ({ atestado, quemPaga }: AtestadoAberto) =>
  confirmarSeMesFechado(datasDoPeriodo(atestado.de, atestado.ate), quemPaga, pedirConfirmacao)

/** A mesma doença e o acidente de trânsito só interessam ao que entra na conta dos 15 dias. */
export const levaAsRespostas = ({ motivo, horas }: GrupoDeAtestado): boolean =>
  !horas && !motivoDaAusencia(motivo).soDeHoras

export function correcaoDe({ atestado, dias, saude }: AtestadoAberto) {
  const entrega = paraMs(atestado.entregueEm)
  const mesmaDoenca = primeiroValor(dias ?? [], 'mesmaDoenca')
  return {
    cid: saude?.cid ?? '',
    emitidoEm: atestado.emitidoEm ?? '',
    diaDaEntrega: diaNoFuso(entrega),
    horaDaEntrega: horaDoInstante(entrega),
    observacao: atestado.observacao ?? '',
    mesmaDoenca: mesmaDoenca === null ? '' : String(mesmaDoenca),
    acidenteTransito: String(primeiroValor(dias ?? [], 'acidenteTransito') ?? ''),
  }
}
export type Correcao = ReturnType<typeof correcaoDe>

function instanteDaEntrega({ diaDaEntrega, horaDaEntrega }: Correcao): string | null {
  if (!diaDaEntrega && !horaDaEntrega) return null
  if (!ehDiaIso(diaDaEntrega) || !/^\d\d:\d\d$/.test(horaDaEntrega))
    throw new Error('Escreva o dia e a hora da entrega (ou deixe os dois em branco).')
  const [ano, mes, dia, hora, minuto] = `${diaDaEntrega}-${horaDaEntrega}`.split(/[-:]/).map(Number)
  return instanteNoFuso(ano!, mes!, dia!, hora!, minuto).toISOString()
}

/** Só grava o que mudou desde `aoAbrir`: o resto pode tê-lo mudado um colega entretanto. */
export async function corrigirAtestado(
  aberto: AtestadoAberto,
  correcao: Correcao,
  aoAbrir = correcaoDe(aberto),
): Promise<string> {
  const { atestado, leSaude, saude } = aberto
  const mudou = (...campos: (keyof Correcao)[]) => campos.some(campo => correcao[campo] !== aoAbrir[campo])
  const { cid, erro } = lerCid(correcao.cid)
  if (erro) throw new Error(erro)
  const mudanca = {
    ...(mudou('emitidoEm') && { emitidoEm: ehDiaIso(correcao.emitidoEm) ? correcao.emitidoEm : null }),
    ...(mudou('diaDaEntrega', 'horaDaEntrega') && { entregueEm: instanteDaEntrega(correcao) }),
    ...(mudou('observacao') && { observacao: correcao.observacao.trim() }),
    ...(mudou('mesmaDoenca') && { mesmaDoenca: correcao.mesmaDoenca ? correcao.mesmaDoenca === 'true' : null }),
    ...(mudou('acidenteTransito') && { acidenteTransito: correcao.acidenteTransito || null }),
  }
  const dias = diasDe(aberto)
  const { grupoId, funcionarioId } = atestado
  await Promise.all([
    Object.keys(mudanca).length > 0 && mudarDiasDeAusencia(dias, mudanca),
    leSaude && mudou('cid') && gravarSaudeDaAusencia({ ...saude, grupoId, funcionarioId, cid }),
  ])
  return 'Atestado corrigido.'
}

export async function cancelarAtestado(aberto: AtestadoAberto, motivo: string): Promise<string | null> {
  if (motivo.trim().length < MINIMO_DO_MOTIVO) throw new Error('Escreva por que o atestado está sendo cancelado.')
  const ids = diasDe(aberto).map(({ id }) => id)
  if (!(await seguirComOMes(aberto))) return null
  await apagarEmLote(AUSENCIAS, ids, motivo.trim())
  const { grupoId, funcionarioId, de, ate } = aberto.atestado
  if (aberto.leSaude && aberto.saude) await gravarSaudeDaAusencia({ grupoId, funcionarioId })
  const quemCobre = await avisoDeQuemAindaCobre(funcionarioId, { de, ate })
  return `Atestado cancelado (${ids.length} dia(s) saíram do ponto). O motivo ficou na trilha de auditoria. Se havia afastamento pelo INSS lançado junto, cancele também na Escala zerada. ${quemCobre}`.trim()
}

interface Autor {
  uid: string
  nome: string
}

/**
 * O ponto não olha a `situacao`: é a `aprovacao` que põe e tira os dias da conta. Devolve o que se fez às faltas lançadas à mão neles,
 * ou nulo quando a pessoa desistiu.
 */
async function decidir(
  aberto: AtestadoAberto,
  { uid, nome }: Autor,
  recusaMotivo: string | null,
): Promise<string | null> {
  const dias = diasDe(aberto)
  const { funcionarioId, de, ate, horas } = aberto.atestado
  const [situacao, aprovacao] = recusaMotivo ? ['recusado', 'recusada'] : ['aceito', 'aprovada']
  const faltas = recusaMotivo || horas ? [] : await lerFaltasAMao(funcionarioId, datasDoPeriodo(de, ate))
  const mudaOPonto = dias.some(dia => (dia.aprovacao ?? 'aprovada') !== aprovacao)
  if ((mudaOPonto || faltas.length) && !(await seguirComOMes(aberto))) return null
  const em = agoraEmISO()
  await mudarDiasDeAusencia(dias, {
    situacao,
    situacaoPorNome: nome,
    situacaoEm: em,
    recusaMotivo,
    ...(mudaOPonto && { aprovacao, aprovacaoPor: { uid, nome, em } }),
  })
  return tirarFaltasAMao(faltas, dias)
}

export async function aceitarAtestado(aberto: AtestadoAberto, autor: Autor): Promise<string | null> {
  const semAFalta = await decidir(aberto, autor, null)
  return semAFalta === null ? null : `Atestado aceito. ${semAFalta}`.trim()
}

export async function recusarAtestado(aberto: AtestadoAberto, autor: Autor, motivo: string): Promise<string | null> {
  if (motivo.trim().length < MINIMO_DO_MOTIVO) throw new Error('Escreva por que o atestado está sendo recusado.')
  const decidido = await decidir(aberto, autor, motivo.trim())
  return decidido === null ? null : 'Atestado recusado: o ponto deixa de abonar esses dias.'
}
