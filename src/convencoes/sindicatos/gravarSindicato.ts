import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { setItem } from '@/data/gravacao/itens'
import { soDigitos } from '@/data/texto/basico'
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

const paraGravar = ({ uf, municipios, ...editado }: SindicatoEditado) => ({
  ...editado,
  nome: editado.nome.trim(),
  cnpj: soDigitos(editado.cnpj),
  base: {
    uf: uf.trim().toUpperCase(),
    municipios: municipios.split(',').flatMap(municipio => municipio.trim() || []),
  },
})

/** `aoAbrir` é o sindicato como o formulário o recebeu; nulo para criar um. */
export async function gravarSindicato(
  editado: SindicatoEditado,
  aoAbrir: Sindicato | null,
  todos: readonly Sindicato[],
): Promise<string> {
  const novo = paraGravar(editado)
  const { nome, cnpj } = novo
  if (!nome) throw new Error('Escreva o nome do sindicato.')
  if (cnpj && cnpj.length !== 14) throw new Error('O CNPJ tem 14 números.')
  if (!aoAbrir && cnpj && todos.some(outro => soDigitos(outro.cnpj) === cnpj))
    throw new Error('Já existe um sindicato com este CNPJ — abra o que está na lista (um documento, um cadastro).')
  if (aoAbrir) await gravarEdicao('sindicatos', aoAbrir.id, paraGravar(sindicatoEmEdicao(aoAbrir)), novo)
  else {
    const id = `sind_${cnpj || Date.now()}`
    await setItem('sindicatos', id, { ...novo, id, origem: { como: 'manual', em: agoraEmISO() } })
  }
  return 'Sindicato gravado.'
}
