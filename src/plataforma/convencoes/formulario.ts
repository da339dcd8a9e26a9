/*
 * Carries a collective agreement between its stored record and the text fields of an editing form,
 * and judges the form before it is saved. A record, or a blank set of defaults, becomes form state
 * in which empty text stands for an absent value; turning it back trims, parses and drops
 * incomplete rows. The overlap and gap checks first convert the form to a record, so they compare
 * it in the shape that would be stored. That conversion doesn't validate, so the error messages
 * have to be consulted separately before its result is kept.
 */
import type { FeriadoNo12x36 } from '@/convencoes/instrumentos'
import type { ConvencaoDaBiblioteca, FuncaoDaTabela } from '@/convencoes/tipos'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { limparDocumento } from '@/data/texto/documento'
import { comVirgula } from '@/data/texto/numeros'
import { concorrentes, mesmaBase } from './mesmaBase'

export interface PisoNoFormulario {
  /**
   * Identifies the row only within the form; the saved record leaves it out.
   */
  id: string
  funcao: string
  centavos: number
  /**
   * Blank means no separate start date, and the key is then left out of the saved floor.
   */
  aPartirDe: string
}

/** Uma convenção como se digita: vazio é o que ela não diz. */
export interface FormularioDaConvencao {
  /** Vazio numa nova. */
  id: string
  nome: string
  uf: string
  categoria: string
  municipios: string
  sindicatoLaboral: string
  sindicatoPatronalCnpj: string
  tipo: NonNullable<ConvencaoDaBiblioteca['tipo']>
  /**
   * Counts only when the type is 'act'; for any other type the record stores null, whatever was
   * typed here.
   */
  empresaCnpj: string
  registroMediador: string
  situacaoRegistro: NonNullable<ConvencaoDaBiblioteca['situacaoRegistro']>
  fonteUrl: string
  vigenteDe: string
  vigenteAte: string
  dataBaseMes: string
  pisoValeAte: string
  economicoPendente: boolean
  pisos: PisoNoFormulario[]
  tabelaDeFuncoes: FuncaoDaTabela[]
  /**
   * Kept as typed, decimal comma included, and parsed only when checked or saved.
   */
  reajustePct: string
  /**
   * Null means the agreement has no such clause, which differs from a clause whose amount is still
   * zero: the latter is reported as an error.
   */
  alimentacao: { centavosPorDia: number; descontoPct: string } | null
  noturno: { percentual: string; inicio: string; fim: string } | null
  divisorDo12x36: string
  feriadoNo12x36: FeriadoNo12x36 | ''
  observacoes: string[]
  /** O que o leitor do PDF não achou. */
  naoLido: string[]
  /** A vigência anterior: com duas valendo no mesmo dia, nenhuma conta saberia qual usar. */
  encerra: Pick<ConvencaoDaBiblioteca, 'id' | 'vigenteDe' | 'vigenteAte'> | null
}

/**
 * Each call draws a new id, so rows for the same function stay distinct. With zero centavos the
 * row is a placeholder that saving discards.
 */
export const pisoVazio = (funcao = 'vigilante'): PisoNoFormulario => ({
  id: crypto.randomUUID(),
  funcao,
  centavos: 0,
  aPartirDe: '',
})

export const NOTURNO_DE_SEMPRE = { percentual: '20', inicio: '22:00', fim: '05:00' }

/**
 * A function rather than a shared constant, so each form gets its own arrays and its own floor row
 * id.
 */
export const formularioVazio = (): FormularioDaConvencao => ({
  id: '',
  nome: '',
  uf: 'RJ',
  categoria: 'vigilancia',
  municipios: '',
  sindicatoLaboral: '',
  sindicatoPatronalCnpj: '',
  tipo: 'cct',
  empresaCnpj: '',
  registroMediador: '',
  situacaoRegistro: 'registrada',
  fonteUrl: '',
  vigenteDe: '',
  vigenteAte: '',
  dataBaseMes: '01',
  pisoValeAte: '',
  economicoPendente: false,
  pisos: [pisoVazio()],
  tabelaDeFuncoes: [],
  reajustePct: '',
  alimentacao: null,
  noturno: null,
  divisorDo12x36: '',
  feriadoNo12x36: '',
  observacoes: [],
  naoLido: [],
  encerra: null,
})

/**
 * Accepts a decimal comma or point: "5,5" gives 5.5. Only the first comma is replaced, so
 * "1.234,5" turns into "1.234.5", which is not a number and gives null.
 */
const lerNumero = (texto: string): number | null => {
  const numero = Number(texto.trim().replace(',', '.'))
  // The blank test is needed because Number('') is 0, which would turn an empty field into a real
  // zero.
  return texto.trim() && Number.isFinite(numero) ? numero : null
}

/** `nova`: a vigência seguinte da mesma convenção, que é outro registro. */
export function formularioDaConvencao(convencao: ConvencaoDaBiblioteca, nova: boolean): FormularioDaConvencao {
  // Supplies the defaults for fields the record lacks, and the single blank floor row when it has
  // no floors.
  const vazio = formularioVazio()
  const { alimentacao, noturno, escala12x36 } = convencao
  // A following term keeps the functions and amounts as a starting point but loses the start
  // dates, which belong to the old term.
  const pisos = (convencao.pisos ?? []).map(({ funcao, centavos, aPartirDe = '' }) => ({
    ...pisoVazio(funcao),
    centavos,
    aPartirDe: nova ? '' : aPartirDe,
  }))
  const copia: FormularioDaConvencao = {
    id: convencao.id,
    nome: convencao.nome,
    uf: convencao.uf ?? vazio.uf,
    categoria: convencao.categoria ?? vazio.categoria,
    municipios: (convencao.municipios ?? []).join(', '),
    sindicatoLaboral: convencao.sindicatoLaboral ?? '',
    sindicatoPatronalCnpj: convencao.sindicatoPatronalCnpj ?? '',
    tipo: convencao.tipo ?? vazio.tipo,
    empresaCnpj: convencao.empresaCnpj ?? '',
    registroMediador: convencao.registroMediador ?? '',
    situacaoRegistro: convencao.situacaoRegistro ?? vazio.situacaoRegistro,
    fonteUrl: convencao.fonteUrl ?? '',
    vigenteDe: convencao.vigenteDe ?? '',
    vigenteAte: convencao.vigenteAte ?? '',
    dataBaseMes: convencao.dataBaseMes ?? vazio.dataBaseMes,
    pisoValeAte: convencao.pisoValeAte ?? '',
    economicoPendente: convencao.economicoPendente ?? false,
    pisos: pisos.length ? pisos : vazio.pisos,
    tabelaDeFuncoes: convencao.tabelaDeFuncoes ?? [],
    reajustePct: comVirgula(convencao.reajustePct),
    alimentacao: alimentacao
      ? { centavosPorDia: alimentacao.centavosPorDia, descontoPct: comVirgula(alimentacao.descontoPct) }
      : null,
    noturno: noturno
      ? { percentual: comVirgula(noturno.percentual), inicio: noturno.inicio || '22:00', fim: noturno.fim || '05:00' }
      : null,
    divisorDo12x36: comVirgula(escala12x36?.divisorHora),
    feriadoNo12x36: escala12x36?.feriado ?? '',
    observacoes: convencao.observacoes ?? [],
    naoLido: [],
    encerra: null,
  }
  // What identifies or dates the old registration is cleared, while the parties, places and
  // clauses carry over. The empty id makes it a new record, and encerra remembers the old one so
  // that validation can compare start dates and the overlap check can ignore it.
  return nova
    ? {
        ...copia,
        id: '',
        registroMediador: '',
        fonteUrl: '',
        vigenteDe: '',
        vigenteAte: '',
        pisoValeAte: '',
        situacaoRegistro: 'assinada',
        economicoPendente: false,
        encerra: { id: convencao.id, vigenteDe: convencao.vigenteDe, vigenteAte: convencao.vigenteAte },
      }
    : copia
}

/** O último dia da vigência anterior, quando a nova começa antes de ela acabar; nulo se não a encurta. */
export const fimDaAnterior = (
  { vigenteDe, vigenteAte }: Pick<ConvencaoDaBiblioteca, 'vigenteDe' | 'vigenteAte'>,
  nova: Dia,
): Dia | null => (vigenteDe < nova && (!vigenteAte || vigenteAte >= nova) ? somarDias(nova, -1) : null)

/**
 * Length expected after limparDocumento has cleaned the typed text, so punctuation doesn't count.
 */
const CNPJ_INTEIRO = 14

/** O intervalo em que um número destes faz sentido: fora dele, foi a vírgula. */
const fora = (texto: string, maximo: number) => {
  // Blank text is accepted, since these fields are optional; text that can't be parsed is refused.
  // Both ends are inclusive: with a maximum of 100, "100" passes and "550", a "5,50" without its
  // comma, does not.
  const numero = lerNumero(texto)
  return texto.trim() !== '' && (numero === null || numero < 0 || numero > maximo)
}

/** As que valem ao lado desta, fora a que ela encerra. */
export const concorrentesDoFormulario = (
  form: FormularioDaConvencao,
  convencoes: readonly ConvencaoDaBiblioteca[],
): ConvencaoDaBiblioteca[] =>
  ehDiaIso(form.vigenteDe)
    ? concorrentes(
        registroDoFormulario(form),
        convencoes.filter(({ id }) => id !== form.id && id !== form.encerra?.id),
      )
    : []

/**
 * Os dias entre a vigência anterior e esta em que nenhuma vale. Quem corrige o início de uma vigência que encerrou a outra
 * deixa-a acabada no dia de antes.
 */
export function diasSemConvencao(
  form: FormularioDaConvencao,
  convencoes: readonly ConvencaoDaBiblioteca[],
): { de: Dia; ate: Dia } | null {
  // Without a valid start there is no day before it to measure from.
  if (!ehDiaIso(form.vigenteDe)) return null
  const esta = registroDoFormulario(form)
  // The last day an earlier term must reach to leave no gap: for a start on 2025-03-01 it is
  // 2025-02-28.
  const vespera = somarDias(form.vigenteDe, -1)
  // Only terms that start earlier on the same base count. One with no end date is taken to run up
  // to the eve, so it closes any gap. The form's own stored record is skipped, but the term it
  // replaces is kept, as that is usually the one that leaves the gap.
  const fins = convencoes
    .filter(outra => outra.id !== form.id && outra.vigenteDe < form.vigenteDe && mesmaBase(outra, esta))
    .map(({ vigenteAte }) => vigenteAte || vespera)
    .sort()
  // ISO dates sort as text in calendar order, so the last item is the latest end; with no earlier
  // term it is undefined and the result is null.
  const ultimo = fins.at(-1)
  // If the latest end is 2024-12-31 and the eve is 2025-02-28, the gap runs from 2025-01-01 to
  // 2025-02-28. An end on or after the eve gives null.
  return ultimo && ultimo < vespera ? { de: somarDias(ultimo, 1), ate: vespera } : null
}

/**
 * Each key holds a message when its rule fails and a falsy value, false or null, when it passes. A
 * new term must start after the one it replaces, unless it ends before that one begins. The
 * duplicate registration check applies only to forms without an id and only against overlapping
 * agreements on the same base, so it finds nothing when the list is left at its empty default. A
 * night premium of "0" is refused just like a blank one, because zero is falsy.
 */
export const errosDaConvencao = (form: FormularioDaConvencao, convencoes: readonly ConvencaoDaBiblioteca[] = []) => ({
  nome: !form.nome.trim() && 'Dê um nome à convenção.',
  vigenteDe:
    !ehDiaIso(form.vigenteDe) &&
    'A data de início da vigência é obrigatória — é ela que faz a competência escolher a versão certa.',
  encerra:
    form.encerra !== null &&
    form.vigenteDe <= form.encerra.vigenteDe &&
    !(form.vigenteAte && form.vigenteAte < form.encerra.vigenteDe) &&
    `A vigência nova começa depois da anterior, que é de ${diaBr(form.encerra.vigenteDe)}.`,
  empresaCnpj:
    form.tipo === 'act' &&
    limparDocumento(form.empresaCnpj).length !== CNPJ_INTEIRO &&
    'Acordo coletivo precisa do CNPJ da empresa que assinou — é ele que impede o acordo de uma empresa de valer para outra.',
  registroMediador:
    !form.id &&
    form.registroMediador.trim() !== '' &&
    concorrentesDoFormulario(form, convencoes).some(
      ({ registroMediador }) => registroMediador === form.registroMediador.trim(),
    ) &&
    'Esta convenção já está na biblioteca: corrija a que existe.',
  vigenteAte: form.vigenteAte !== '' && form.vigenteAte < form.vigenteDe && 'O fim da vigência é antes do início.',
  fonteUrl:
    form.fonteUrl.trim() !== '' &&
    !/^https?:\/\/[^\s/]/i.test(form.fonteUrl.trim()) &&
    'O endereço precisa começar com “https://” ou “http://”.',
  reajustePct: fora(form.reajustePct, 100) && 'O reajuste é um percentual, como 5,5.',
  alimentacao: form.alimentacao && !form.alimentacao.centavosPorDia && 'Informe o valor de um dia.',
  descontoPct: form.alimentacao && fora(form.alimentacao.descontoPct, 100) && 'O desconto é um percentual, como 20.',
  // Em branco, a folha de todos os clientes pagaria zero por cento.
  noturno:
    form.noturno &&
    (!lerNumero(form.noturno.percentual) || fora(form.noturno.percentual, 200)) &&
    'O adicional é um percentual, como 20.',
  horasDoNoturno: form.noturno && !(form.noturno.inicio && form.noturno.fim) && 'Diga das quantas às quantas horas.',
  divisorDo12x36: fora(form.divisorDo12x36, 300) && 'O divisor são horas por mês, como 192.',
})

/** O que se guarda, sem o PDF, que sobe à parte. */
export function registroDoFormulario(form: FormularioDaConvencao): Omit<ConvencaoDaBiblioteca, 'id'> {
  const { alimentacao, noturno } = form
  // Null when blank or unreadable, which lets the 12x36 block below tell an absent divisor from a
  // typed number.
  const divisorHora = lerNumero(form.divisorDo12x36)
  const feriado = form.feriadoNo12x36 || null
  // Floors and table rows without a name or a positive amount are dropped silently. Unreadable
  // percentages in the meal and night clauses become 0, while an unreadable adjustment becomes
  // null. The 12x36 block is stored if either the divisor or the holiday rule is given: a divisor
  // of 192 alone yields a null holiday rule, and neither yields null for the whole block.
  return {
    nome: form.nome.trim(),
    uf: form.uf,
    categoria: form.categoria,
    municipios: form.municipios
      .split(',')
      .map(nome => nome.trim())
      .filter(Boolean),
    sindicatoLaboral: form.sindicatoLaboral.trim(),
    sindicatoPatronalCnpj: form.sindicatoPatronalCnpj.trim(),
    tipo: form.tipo,
    empresaCnpj: form.tipo === 'act' ? limparDocumento(form.empresaCnpj) : null,
    registroMediador: form.registroMediador.trim(),
    situacaoRegistro: form.situacaoRegistro,
    fonteUrl: form.fonteUrl.trim(),
    vigenteDe: form.vigenteDe,
    vigenteAte: form.vigenteAte || null,
    dataBaseMes: form.dataBaseMes,
    pisoValeAte: form.pisoValeAte || null,
    economicoPendente: form.economicoPendente,
    pisos: form.pisos
      .filter(({ funcao, centavos }) => funcao && centavos > 0)
      .map(({ funcao, centavos, aPartirDe }) => ({ funcao, centavos, ...(aPartirDe && { aPartirDe }) })),
    tabelaDeFuncoes: form.tabelaDeFuncoes
      .map(funcao => ({ ...funcao, nome: funcao.nome.trim() }))
      .filter(({ nome, centavos }) => nome && centavos > 0),
    reajustePct: lerNumero(form.reajustePct),
    alimentacao: alimentacao && {
      centavosPorDia: alimentacao.centavosPorDia,
      descontoPct: lerNumero(alimentacao.descontoPct) ?? 0,
      clausula: 'auxílio alimentação',
    },
    noturno: noturno && {
      percentual: lerNumero(noturno.percentual) ?? 0,
      regraDaHora: 'reduzida52m30s',
      inicio: noturno.inicio,
      fim: noturno.fim,
      clausula: 'adicional noturno',
    },
    escala12x36: divisorHora === null && !feriado ? null : { divisorHora, feriado },
    observacoes: form.observacoes.map(texto => texto.trim()).filter(Boolean),
  }
}
