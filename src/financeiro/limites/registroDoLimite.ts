/*
 * Prepares a spending limit for saving and says who may save it. The incoming fields are
 * normalized into a complete record, which is then compared with the previous one to write a
 * one-line summary at the top of a bounded history. The permission check looks at the stored mode,
 * so loosening a limit that requires approval takes an Admin.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo, percentualEmTexto } from '@/data/texto/numeros'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { ehDoFinanceiro } from '../direitos'
import {
  ALERTA_PADRAO_PCT,
  type CamposDoLimite,
  ehPercentual,
  type LimiteDeGasto,
  limiteAtivo,
  type Teto,
} from './tipos'

export const MAXIMO_DA_OBSERVACAO = 300
const MAXIMO_DO_HISTORICO = 20

/**
 * Padding keeps the suffix at four characters when the random number has a short base 36 form: 0.5
 * becomes "i" and then "i000".
 */
export const novoIdDeLimite = (): string =>
  `lim-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`

/** Quem é segurado por um limite não o afrouxa. */
export const podeGravarLimite = (quem: Ator, antigo?: CamposDoLimite): boolean =>
  ehDoFinanceiro(quem) &&
  atorPode(quem, antigo ? 'editar' : 'inserir') &&
  (antigo?.modo !== 'aprovar' || temPapel(quem, 'Admin'))

/**
 * The fallback comes before the clamp, so zero, empty or non-numeric input gives the default,
 * while 5 becomes 10 and 150 becomes 99.
 */
export const alertaDoLimite = ({ alertaPct }: Pick<CamposDoLimite, 'alertaPct'>): number =>
  Math.min(99, Math.max(10, Number(alertaPct) || ALERTA_PADRAO_PCT))

/**
 * Keeps only the field that belongs to the chosen type, so switching from amount to percentage
 * leaves no stale amount in the record.
 */
const soOTeto = (teto: Teto): Teto =>
  ehPercentual(teto)
    ? { tipo: teto.tipo, percentual: Number(teto.percentual) || 0 }
    : { tipo: 'valor', valorCentavos: inteiroPositivo(teto.valorCentavos) }

const quanto = (teto: Teto) =>
  ehPercentual(teto)
    ? `${percentualEmTexto(teto.percentual ?? 0)} da receita`
    : formatarCentavos(teto.valorCentavos ?? 0)

export const textoDoTeto = (limite: CamposDoLimite): string =>
  `${quanto(limite)} por mês${limite.anual ? ` e ${quanto(limite.anual)} no ano` : ''}`

function resumoDaGravacao(novo: LimiteDeGasto, antigo?: LimiteDeGasto): string {
  const aprova = novo.modo === 'aprovar'
  if (!antigo) return `criado: ${textoDoTeto(novo)}${aprova ? ', pedindo aprovação' : ''}`
  // The old record goes through the same defaults as the new one before comparing; otherwise a
  // field it lacks would read as a change.
  const mudancas = [
    textoDoTeto(antigo) !== textoDoTeto(novo) && `teto ${textoDoTeto(antigo)} → ${textoDoTeto(novo)}`,
    (antigo.modo === 'aprovar') !== aprova && (aprova ? 'passou a pedir aprovação' : 'passou a só avisar'),
    alertaDoLimite(antigo) !== novo.alertaPct && `alerta ${alertaDoLimite(antigo)}% → ${novo.alertaPct}%`,
    (antigo.categoriaId || null) !== novo.categoriaId && 'mudou a categoria vigiada',
    (antigo.escopo !== novo.escopo || antigo.alvoId !== novo.alvoId) && `passou a vigiar ${novo.alvoNome}`,
    (antigo.observacao ?? '') !== (novo.observacao ?? '') && 'mudou a observação',
    limiteAtivo(antigo) !== novo.ativo && (novo.ativo ? 'religado' : 'desligado'),
  ]
  return mudancas.filter(Boolean).join('; ') || 'gravado sem mudança'
}

export function registroDoLimite(
  campos: CamposDoLimite & { id: string; alvoNome: string },
  { em, por }: { em: string; por: string },
  antigo?: LimiteDeGasto,
): LimiteDeGasto {
  const { id, escopo, alvoId, alvoNome } = campos
  const observacao = campos.observacao?.trim().slice(0, MAXIMO_DA_OBSERVACAO)
  // An old record without an author stays without one, instead of crediting whoever edits it now.
  const criadoPor = antigo ? antigo.criadoPor : por
  const novo: LimiteDeGasto = {
    id,
    escopo,
    alvoId,
    alvoNome,
    ...soOTeto(campos),
    categoriaId: campos.categoriaId || null,
    anual: campos.anual ? soOTeto(campos.anual) : null,
    ativo: limiteAtivo(campos),
    modo: campos.modo === 'aprovar' ? 'aprovar' : 'avisar',
    alertaPct: alertaDoLimite(campos),
    ...(observacao && { observacao }),
    ...(criadoPor && { criadoPor }),
    criadoEm: antigo?.criadoEm ?? em,
    atualizadoEm: em,
    atualizadoPor: por,
  }
  // The summary needs the normalized record, not the raw fields, and the newest entry goes first
  // so that the cut below drops the oldest.
  const historico = [{ em, por, resumo: resumoDaGravacao(novo, antigo) }, ...(antigo?.historico ?? [])]
  return { ...novo, historico: historico.slice(0, MAXIMO_DO_HISTORICO) }
}
