/*
 * Converts an instrument between its stored shape and the draft edited in the window, and judges
 * whether the draft can be saved. Opening fills gaps with defaults, editing adds versions and ids,
 * and saving trims text and removes what the type does not use. Until that last step the draft may
 * hold both signing companies and anexos, so switching the type back and forth loses neither.
 */
import { type Dia, ehDiaIso, somarDias, somarMeses } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { type Instrumento, type VersaoDoInstrumento, validarVigenciaDaVersao } from '../../instrumentos'
import { normalizarAbrangencia } from '../../regua/abrangencia'
import { type Cadastros, nomeDaEmpresa } from '../cadastros'

export const ROTULOS_DOS_TIPOS: Readonly<Record<Instrumento['tipo'], string>> = {
  CCT: 'Convenção coletiva',
  ACT: 'Acordo coletivo',
  sentenca: 'Sentença normativa',
}

/**
 * Required turns optional fields into mandatory ones, so instrumentoEmEdicao must supply a value
 * for each, even if null. The omitted fields are not edited by the form.
 */
export type InstrumentoEditado = Required<
  Omit<Instrumento, 'id' | 'origem' | 'postosQueEscolheram' | 'apagada' | 'anteriores'>
>

/**
 * Without a stored instrument this yields a blank CCT. The arrays are the stored ones, not copies,
 * so edits have to build new arrays instead of changing them in place.
 */
export const instrumentoEmEdicao = (guardado: Instrumento | null): InstrumentoEditado => ({
  tipo: guardado?.tipo ?? 'CCT',
  nome: guardado?.nome ?? '',
  categoria: guardado?.categoria ?? '',
  sindicatoLaboralId: guardado?.sindicatoLaboralId ?? '',
  sindicatoPatronalId: guardado?.sindicatoPatronalId ?? null,
  empresaIds: guardado?.empresaIds ?? [],
  anexos: guardado?.anexos ?? [],
  dataBaseMes: guardado?.dataBaseMes ?? null,
  registroMediador: guardado?.registroMediador ?? null,
  versoes: guardado?.versoes ?? [],
})

/**
 * The end day is inclusive, hence the day taken off: 2025-03-01 plus twelve months is 2026-03-01,
 * which gives 2026-02-28. An invalid start gives an empty end.
 */
export const fimDeUmAno = (inicio: Dia): Dia => (ehDiaIso(inicio) ? somarDias(somarMeses(inicio, 12), -1) : '')

/** Só tem de ser único dentro da lista. */
export function idLivre(prefixo: string, lista: readonly { id: string }[]): string {
  // Starts from the clock and counts up while the id is taken, so two items added within the same
  // millisecond still differ.
  let numero = Date.now()
  while (lista.some(({ id }) => id === `${prefixo}_${numero}`)) numero++
  return `${prefixo}_${numero}`
}

/** Começa onde a última acaba. O reajuste não vem junto: o da versão anterior já foi dado. */
export function versaoSeguinte(versoes: readonly VersaoDoInstrumento[], hoje: Dia): VersaoDoInstrumento {
  // Picks the version that ends last, whatever its position or situation; those without a valid
  // end are ignored. ISO days sort correctly as text, and filter has already made a copy for sort
  // to reorder.
  const ultima = versoes
    .filter(({ vigenteAte }) => ehDiaIso(vigenteAte))
    .sort((a, b) => b.vigenteAte.localeCompare(a.vigenteAte))[0]
  // A last end of 2025-12-31 gives a start of 2026-01-01 and an end of 2026-12-31. With no dated
  // version, the period starts today.
  const vigenteDe = ultima ? somarDias(ultima.vigenteAte, 1) : hoje
  // Spreading undefined is allowed, so a first version gets just the null adjustment.
  const clausulas = { ...ultima?.clausulas, reajuste: null }
  // The spread comes first so that the fields below override the copied id, dates and situation;
  // others, such as the scope, carry over.
  return {
    ...ultima,
    id: idLivre('v', versoes),
    vigenteDe,
    vigenteAte: fimDeUmAno(vigenteDe),
    situacao: 'rascunho',
    clausulas,
  }
}

export function errosDoInstrumento(editado: InstrumentoEditado, empresas: Cadastros['empresas']): ErrosPorCampo {
  const { nome, categoria, sindicatoLaboralId, tipo, empresaIds, versoes, anexos } = editado
  // Das outras empresas o formulário não mostra a linha: ninguém teria onde escrever o porquê.
  const semPorque = (tipo === 'ACT' ? [] : anexos).filter(
    ({ empresaId, preponderante, justificativa }) =>
      preponderante && !justificativa?.trim() && empresas.some(({ id }) => id === empresaId),
  )
  // A falsy entry, whether false or an empty string, means no error. The composed keys must match
  // those read by the form: 'versao:' plus the version id and 'anexo:' plus the company id. A
  // reason made of spaces counts as missing.
  return {
    nome: !nome.trim() && 'Escreva o nome.',
    categoria: !categoria.trim() && 'Diga a categoria.',
    sindicatoLaboralId: !sindicatoLaboralId && 'Escolha o sindicato dos empregados.',
    empresaIds: tipo === 'ACT' && !empresaIds.length && 'Acordo coletivo precisa da empresa que assinou.',
    ...Object.fromEntries(
      versoes.map(versao => [
        `versao:${versao.id}`,
        validarVigenciaDaVersao(versao)
          .map(mensagem => `Versão de ${diaBr(versao.vigenteDe) || '—'}: ${mensagem}`)
          .join(' '),
      ]),
    ),
    ...Object.fromEntries(
      semPorque.map(({ empresaId }) => [
        `anexo:${empresaId}`,
        `${nomeDaEmpresa(empresas, empresaId)}: escreva por que é a atividade preponderante (CLT 581 §2º).`,
      ]),
    ),
  }
}

/** O acordo tem quem assinou e abrangência; os outros, anexos. */
export function instrumentoParaGravar(editado: InstrumentoEditado, id: string): Instrumento {
  const acordo = editado.tipo === 'ACT'
  // Notes are trimmed and blanks vanish, since flatMap flattens an empty array to nothing: ['a ',
  // '', 'b'] becomes ['a', 'b']. Taking abrangencia out of the rest is what removes it from
  // versions of the other types. Anexos receive the given id because those created in a new
  // instrument carry an empty one.
  return {
    ...editado,
    id,
    nome: editado.nome.trim(),
    categoria: editado.categoria.trim(),
    registroMediador: editado.registroMediador?.trim() || null,
    empresaIds: acordo ? editado.empresaIds : [],
    anexos: acordo ? [] : editado.anexos.map(anexo => ({ ...anexo, instrumentoId: id })),
    versoes: editado.versoes.map(({ abrangencia, clausulas: { observacoes, ...clausulas } = {}, ...versao }) => ({
      ...versao,
      clausulas: { ...clausulas, ...(observacoes && { observacoes: observacoes.flatMap(nota => nota.trim() || []) }) },
      ...(acordo && { abrangencia: normalizarAbrangencia(abrangencia) }),
    })),
  }
}
