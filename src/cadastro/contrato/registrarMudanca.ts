/*
 * Registers, re-dates and undoes dated changes of salary, job and working hours, returning a new
 * list or a refusal with its message and storing nothing itself. Only the newest change can be
 * moved or undone, and a new one cannot come before it, which keeps the list in date order; a
 * second change on the same day is merged into the first. Registering and re-dating share the date
 * checks, then make sure a retroactive effect does not run over the previous salary.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import {
  type CampoDoContrato,
  camposDe,
  ehMotivoDaMudanca,
  type FichaDoContrato,
  MOTIVOS_DA_MUDANCA,
  type MotivoDaMudanca,
  mesmoTermo,
  normalizarTermo,
  termoAtual,
} from './termos'
import type { MudancaDeContrato, TermosDoContrato } from './tipos'
import { type MudancaLida, mexeEm, mudancasOrdenadas, valeDesde } from './vigenciaContratual'

export const MAXIMO_DE_MUDANCAS = 200
const MINIMO_LETRAS_DO_MOTIVO_OUTRO = 5
export const MAXIMO_LETRAS_DO_MOTIVO = 200
const MAXIMO_LETRAS_DO_NOME = 120

export type Recusa = { ok: false; erro: string }
export const recusa = (erro: string): Recusa => ({ ok: false, erro })

const EFEITO_QUE_NAO_EXISTE = 'A data de efeito retroativo não é uma data que exista.'

interface EfeitoRetroativo {
  dtEf: Dia | null | undefined
  mexeNoSalario: boolean
  motivo: MotivoDaMudanca
  /** Pode ir até ao dia em que começou o salário de antes. */
  desdeOComeco?: boolean
}

/**
 * Returns the message of the first rule broken, or null when the date is acceptable.
 */
function conferirEfeitoRetroativo(
  { admissao }: FichaDoContrato,
  aPartirDe: Dia,
  { dtEf, mexeNoSalario, motivo, desdeOComeco }: EfeitoRetroativo,
): string | null {
  // Null, undefined and empty all mean no retroactive effect, so the salary and reason rules below
  // do not apply.
  if (!dtEf) return null
  if (!mexeNoSalario) return 'A data de efeito retroativo só vale para mudança de SALÁRIO.'
  if (!MOTIVOS_DA_MUDANCA[motivo].aceitaDtEf)
    return 'Efeito retroativo só para reajuste por lei ou dissídio/convenção — nos outros motivos, a mudança vale a partir da data.'
  if (dtEf >= aPartirDe)
    return 'A data de efeito retroativo tem de ser ANTES da data da mudança (é desde quando o salário novo vale).'
  // By default the effect must start after the admission day. With desdeOComeco the day itself
  // passes: admission and effect both on 2026-02-10 are accepted, 2026-02-09 is not.
  return ehDiaIso(admissao) && (desdeOComeco ? dtEf < admissao : dtEf <= admissao)
    ? `O efeito retroativo não pode ir até a admissão (${diaBr(admissao)}) ou antes: aí é o salário inicial.`
    : null
}

export function conferirDataDaMudanca(
  ficha: FichaDoContrato,
  { aPartirDe, anterior, hoje }: { aPartirDe: Dia; anterior?: MudancaDeContrato; hoje: Dia },
  efeito?: EfeitoRetroativo,
): string | null {
  const { admissao, desligamentoEm } = ficha
  // Must come first: the checks below compare dates as text, which gives the right order only for
  // well-formed ISO days.
  if (!ehDiaIso(aPartirDe)) return 'Diga a partir de que dia a mudança vale (uma data que exista).'
  if (ehDiaIso(hoje) && aPartirDe > hoje)
    return 'A mudança só pode valer de hoje para trás: registre-a no dia em que ela começa (o sistema não vira o salário sozinho numa data futura).'
  if (ehDiaIso(admissao) && aPartirDe <= admissao)
    return `No dia da admissão (${diaBr(admissao)}) ou antes não há mudança: é o contrato inicial. Se o valor estava errado desde a admissão, marque "É correção de erro de digitação".`
  if (ehDiaIso(desligamentoEm) && aPartirDe > desligamentoEm)
    return `A pessoa saiu em ${diaBr(desligamentoEm)}: mudança de contrato depois da saída não existe.`
  // An equal date gets through on purpose, since registering merges it; re-dating has to refuse it
  // on its own.
  if (anterior && aPartirDe < anterior.aPartirDe)
    return `Já há mudança registrada a partir de ${diaBr(anterior.aPartirDe)}. Uma mudança com data anterior a ela se registra desfazendo antes a mais nova (no histórico do contrato).`
  return efeito ? conferirEfeitoRetroativo(ficha, aPartirDe, efeito) : null
}

/** O dia em que começou o salário anterior, quando o efeito retroativo passaria por cima dele. */
function salarioAtropelado(
  anteriores: readonly MudancaLida[],
  dtEf: Dia | null | undefined,
  desdeOComeco = false,
): Dia | null {
  // Skips changes that touched only the job or hours, because those do not limit how far back a
  // salary may go.
  const anterior = anteriores.findLast(mudanca => mexeEm(mudanca, 'salarioCentavos'))
  const desde = anterior && valeDesde(anterior, 'salarioCentavos')
  // If the earlier salary holds since 2026-03-01, an effect on that day is returned as a conflict,
  // unless desdeOComeco is set; then only earlier days conflict.
  return dtEf && desde && (desdeOComeco ? dtEf < desde : dtEf <= desde) ? desde : null
}

/** Só a jornada pode ficar sem valor. */
export function faltaNoTermo(campo: CampoDoContrato, valor: unknown, qual: 'novo' | 'corrigido'): string | null {
  if (campo === 'jornada' || normalizarTermo(campo, valor)) return null
  return campo === 'cargo'
    ? `O cargo ${qual} não pode ficar em branco.`
    : `O salário ${qual} tem de ser um valor maior que zero.`
}

/**
 * Normalizes each value while building the terms, so lists and restored terms do not carry raw
 * input.
 */
const termosDe = (campos: readonly CampoDoContrato[], valor: (campo: CampoDoContrato) => unknown): TermosDoContrato =>
  Object.fromEntries(campos.map(campo => [campo, normalizarTermo(campo, valor(campo))]))

export interface PedidoDeMudanca {
  motivo: string
  motivoTexto?: string | null
  aPartirDe: Dia
  /** Ausente, a mudança do mesmo dia fica com o que já tinha; nulo ou vazio o tira. */
  dtEf?: Dia | null
  /** O efeito pode ser do próprio dia da admissão, ou do aumento anterior: o reajuste da convenção toma o lugar desse salário. */
  desdeOComeco?: boolean
  novo: TermosDoContrato
}

export type AutorDaMudanca = Pick<MudancaDeContrato, 'por' | 'porNome' | 'em'>

export type MudancaRegistrada = { ok: true; lista: MudancaDeContrato[]; vigencia: MudancaDeContrato | null } | Recusa

/**
 * Looks at the request alone, before anything is compared with the record. The text arrives
 * already trimmed, so ' a ' counts as one letter.
 */
function conferirPedido({ motivo, dtEf, novo }: PedidoDeMudanca, motivoTexto: string): string | null {
  if (motivo === 'outro' && motivoTexto.length < MINIMO_LETRAS_DO_MOTIVO_OUTRO)
    return `Escreva o motivo (pelo menos ${MINIMO_LETRAS_DO_MOTIVO_OUTRO} letras): é o que o histórico e o eSocial mostram.`
  if (dtEf && !ehDiaIso(dtEf)) return EFEITO_QUE_NAO_EXISTE
  const faltas = camposDe(novo).map(campo => faltaNoTermo(campo, novo[campo], 'novo'))
  return faltas.find(Boolean) ?? null
}

/** Duas mudanças no mesmo dia viram uma, que guarda o que valia antes da primeira; se uma anula a outra, não fica nenhuma. */
export function registrarMudancaDeContrato(
  ficha: FichaDoContrato,
  pedido: PedidoDeMudanca,
  { por, porNome, em }: AutorDaMudanca,
  hoje: Dia,
): MudancaRegistrada {
  const { motivo, aPartirDe, dtEf, desdeOComeco, novo } = pedido
  const lista = mudancasOrdenadas(ficha.vigenciasContratuais)
  // The limit counts the changes already registered, before any same-day merge.
  if (lista.length >= MAXIMO_DE_MUDANCAS)
    return recusa(`A ficha já tem ${MAXIMO_DE_MUDANCAS} mudanças de contrato registradas — fale com o suporte.`)
  if (!ehMotivoDaMudanca(motivo)) return recusa('Escolha o motivo da mudança.')
  const motivoTexto = (pedido.motivoTexto ?? '').trim().slice(0, MAXIMO_LETRAS_DO_MOTIVO)
  const noPedido = conferirPedido(pedido, motivoTexto)
  if (noPedido) return recusa(noPedido)

  // Fields equal to the current value are dropped, so a change records only what really moved.
  const diferentes = camposDe(novo).filter(campo => !mesmoTermo(campo, novo[campo], termoAtual(ficha, campo)))
  // Taking the day's change off the list leaves only earlier ones, so the checks below compare
  // against the previous change and not the one being merged.
  const doDia = lista.at(-1)?.aPartirDe === aPartirDe ? lista.pop() : undefined
  // With a change already on that day the request may go on without differences, which allows its
  // reason or retroactive date to be replaced.
  if (!diferentes.length && !doDia) return recusa('Nada mudou no salário, no cargo nem na jornada do contrato.')
  // New values override the day's earlier ones, while in `antes` the spread order is reversed so
  // that the oldest value wins. After 2000 → 3000, a request for 4000 gives muda 4000 and antes
  // 2000.
  const muda = { ...doDia?.muda, ...termosDe(diferentes, campo => novo[campo]) }
  const antes = { ...termosDe(diferentes, campo => termoAtual(ficha, campo)), ...doDia?.antes }

  // Tests the merged terms, so a retroactive date is accepted when the salary moved earlier that
  // day, even if this request brings only a job.
  const [anterior, mexeNoSalario] = [lista.at(-1), 'salarioCentavos' in muda]
  const naData = conferirDataDaMudanca(
    ficha,
    { aPartirDe, anterior, hoje },
    { dtEf, mexeNoSalario, motivo, desdeOComeco },
  )
  if (naData) return recusa(naData)
  const atropelado = salarioAtropelado(lista, dtEf, desdeOComeco)
  if (atropelado)
    return recusa(
      `O efeito retroativo tem de ser depois de ${diaBr(atropelado)}, quando começou a mudança de salário anterior.`,
    )

  // Drops the fields that ended where they began: 2000 → 3000 → 2000 leaves nothing, and the list
  // is returned without the day's change.
  const ficam = camposDe(muda).filter(campo => !mesmoTermo(campo, muda[campo], antes[campo]))
  if (!ficam.length) return { ok: true, lista, vigencia: null }
  // Undefined inherits the day's retroactive date; null or an empty string clears it.
  const efeito = dtEf === undefined ? doDia?.dtEf : dtEf
  const ficaOSalario = ficam.includes('salarioCentavos')
  // True only when this request itself sets a new salary that remains after the merge, not when
  // the salary comes from the day's earlier change.
  const outroSalario = ficaOSalario && diferentes.includes('salarioCentavos')
  // Catches an inherited date only, since an explicit one with such a reason was already refused.
  // A promotion on the day of a raise valid since 2026-03-01 would otherwise be backdated too.
  if (efeito && outroSalario && !MOTIVOS_DA_MUDANCA[motivo].aceitaDtEf)
    return recusa(
      `O reajuste registrado em ${diaBr(aPartirDe)} vale desde ${diaBr(efeito)}, e no mesmo dia as duas mudanças viram uma: o salário novo também valeria desde lá. Registre-o a partir do dia seguinte.`,
    )
  // The opposite case: a backdated raise arriving on a day whose salary change has a reason that
  // does not allow it.
  if (dtEf && ficaOSalario && doDia && mexeEm(doDia, 'salarioCentavos') && !MOTIVOS_DA_MUDANCA[doDia.motivo].aceitaDtEf)
    return recusa(
      `O salário já mudou em ${diaBr(aPartirDe)} (${MOTIVOS_DA_MUDANCA[doDia.motivo].rotulo}), e no mesmo dia as duas mudanças viram uma: essa também valeria desde ${diaBr(dtEf)}. Desfaça-a no histórico do contrato, registre o reajuste, e ela a partir do dia seguinte.`,
    )
  // Pelo motivo se sabe que o reajuste já foi dado: o cargo ou a jornada que mudam no mesmo dia não o tiram.
  const reajuste = ficaOSalario && !outroSalario && doDia && MOTIVOS_DA_MUDANCA[doDia.motivo].aceitaDtEf ? doDia : null
  // The retroactive date is kept only if the salary is still part of the change. Author and time
  // come from the latest request, even when the reason stays with the earlier raise.
  const vigencia: MudancaDeContrato = {
    aPartirDe,
    dtEf: (ficaOSalario && efeito) || null,
    muda: termosDe(ficam, campo => muda[campo]),
    antes: termosDe(ficam, campo => antes[campo]),
    motivo: reajuste?.motivo ?? motivo,
    motivoTexto: (reajuste ? reajuste.motivoTexto : motivoTexto) || null,
    por: por?.trim() || null,
    porNome: porNome?.trim().slice(0, MAXIMO_LETRAS_DO_NOME) || null,
    em,
  }
  return { ok: true, lista: [...lista, vigencia], vigencia }
}

export function trocarDataDaMudanca(
  ficha: FichaDoContrato,
  aPartirDe: Dia,
  dtEf: Dia | null | undefined,
  hoje: Dia,
): { ok: true; lista: MudancaDeContrato[]; vigencia: MudancaDeContrato } | Recusa {
  const lista = mudancasOrdenadas(ficha.vigenciasContratuais)
  const ultima = lista.pop()
  if (!ultima) return recusa('Não há mudança registrada para trocar a data.')
  if (dtEf && !ehDiaIso(dtEf)) return recusa(EFEITO_QUE_NAO_EXISTE)
  const anterior = lista.at(-1)
  const mexeNoSalario = mexeEm(ultima, 'salarioCentavos')
  // An unchanged retroactive date may stay on the admission day or on the start of the previous
  // salary; a newly chosen one must fall after them.
  const mesmoEfeito = dtEf === ultima.dtEf
  const naData = conferirDataDaMudanca(
    ficha,
    { aPartirDe, anterior, hoje },
    { dtEf, mexeNoSalario, motivo: ultima.motivo, desdeOComeco: mesmoEfeito },
  )
  if (naData) return recusa(naData)
  if (anterior?.aPartirDe === aPartirDe) return recusa(`Já há outra mudança em ${diaBr(aPartirDe)}.`)
  const atropelado = salarioAtropelado(lista, dtEf, mesmoEfeito)
  if (atropelado) return recusa(`O efeito retroativo tem de ser depois de ${diaBr(atropelado)}.`)
  // Terms, earlier values, reason and author are carried over. Here a missing dtEf clears the
  // date, unlike in registering, where it inherits.
  const vigencia = { ...ultima, aPartirDe, dtEf: dtEf || null }
  return { ok: true, lista: [...lista, vigencia], vigencia }
}

interface MudancaDesfeita {
  /** As mudanças que ficam. */
  lista: MudancaDeContrato[]
  /** O que volta a valer: só os termos em que a mudança mexeu. */
  restaura: TermosDoContrato
  desfeita: MudancaDeContrato
}

/**
 * Stores nothing: the caller has to save the shortened list together with the restored terms, or
 * the record would keep the undone values. Null means there was no change to undo.
 */
export function desfazerUltimaMudanca({ vigenciasContratuais }: FichaDoContrato): MudancaDesfeita | null {
  const lista = mudancasOrdenadas(vigenciasContratuais)
  const desfeita = lista.pop()
  if (!desfeita) return null
  // The fields come from `muda` and the values from `antes`, so terms the change never touched are
  // not restored.
  return { lista, restaura: termosDe(camposDe(desfeita.muda), campo => desfeita.antes[campo]), desfeita }
}
