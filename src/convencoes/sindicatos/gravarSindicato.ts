/*
 * Turns a union into form text and back, checks it and writes it. The form's state is validated as
 * typed, and the first error is thrown before anything is written; only the normalised form, with
 * trimmed text and a digits-only CNPJ, reaches storage.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { setItem } from '@/data/gravacao/itens'
import { soDigitos } from '@/data/texto/basico'
import { cnpjValido } from '@/data/texto/documento'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import type { Sindicato } from '../instrumentos'

export interface SindicatoEditado extends Pick<Sindicato, 'nome' | 'cnpj' | 'tipo' | 'categoria'> {
  uf: string
  /** Separados por vírgula. */
  municipios: string
  categoriaDiferenciada: boolean
}

export const sindicatoEmEdicao = (guardado: Sindicato | null): SindicatoEditado => ({
  nome: guardado?.nome ?? '',
  cnpj: guardado?.cnpj ?? '',
  tipo: guardado?.tipo ?? 'laboral',
  categoria: guardado?.categoria ?? '',
  uf: guardado ? (guardado.base?.uf ?? '') : 'RJ',
  municipios: guardado?.base?.municipios?.join(', ') ?? '',
  categoriaDiferenciada: guardado?.categoriaDiferenciada ?? false,
})

/**
 * Blank pieces vanish in the flatMap: 'Niterói, ,Maricá' gives two municipalities.
 */
const paraGravar = ({ uf, municipios, ...editado }: SindicatoEditado) => ({
  ...editado,
  nome: editado.nome.trim(),
  cnpj: soDigitos(editado.cnpj),
  base: {
    uf: uf.trim().toUpperCase(),
    municipios: municipios.split(',').flatMap(municipio => municipio.trim() || []),
  },
})

export function errosDoSindicato(editado: SindicatoEditado, aoAbrir: Sindicato | null, todos: readonly Sindicato[]) {
  const cnpj = soDigitos(editado.cnpj)
  // Checked only on creation, and a blank CNPJ never counts as repeated, so several unions may
  // lack one.
  const repetido = !aoAbrir && !!cnpj && todos.some(outro => soDigitos(outro.cnpj) === cnpj)
  return {
    nome: !editado.nome.trim() && 'Escreva o nome do sindicato.',
    cnpj:
      (!!cnpj && cnpj.length !== 14 && 'O CNPJ tem 14 números.') ||
      (!!cnpj && !cnpjValido(cnpj) && 'CNPJ inválido — confira os números.') ||
      (repetido && 'Já existe um sindicato com este CNPJ — abra o que está na lista (um documento, um cadastro).'),
  }
}

/** `aoAbrir` é o sindicato como o formulário o recebeu; nulo para criar um. */
export async function gravarSindicato(
  editado: SindicatoEditado,
  aoAbrir: Sindicato | null,
  todos: readonly Sindicato[],
): Promise<string> {
  const novo = paraGravar(editado)
  const erro = primeiroErro(errosDoSindicato(editado, aoAbrir, todos))
  if (erro) throw new Error(erro)
  // The opening state goes through the same normalisation, so punctuation or spacing alone does
  // not differ between before and after.
  if (aoAbrir) await gravarEdicao('sindicatos', aoAbrir.id, paraGravar(sindicatoEmEdicao(aoAbrir)), novo)
  else {
    // The CNPJ as key ties one number to one record; without it, the current milliseconds serve as
    // id.
    const id = `sind_${novo.cnpj || Date.now()}`
    await setItem('sindicatos', id, { ...novo, id, origem: { como: 'manual', em: agoraEmISO() } })
  }
  return 'Sindicato gravado.'
}
