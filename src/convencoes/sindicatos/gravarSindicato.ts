import { agoraEmISO } from '@/data/calendario/fuso'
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

export async function gravarSindicato(
  { uf, municipios, ...editado }: SindicatoEditado,
  guardado: Sindicato | null,
  todos: readonly Sindicato[],
): Promise<string> {
  const nome = editado.nome.trim()
  const cnpj = soDigitos(editado.cnpj)
  if (!nome) throw new Error('Escreva o nome do sindicato.')
  if (cnpj && cnpj.length !== 14) throw new Error('O CNPJ tem 14 números.')
  if (!guardado && cnpj && todos.some(outro => soDigitos(outro.cnpj) === cnpj))
    throw new Error('Já existe um sindicato com este CNPJ — abra o que está na lista (um documento, um cadastro).')
  const id = guardado?.id ?? `sind_${cnpj || Date.now()}`
  await setItem('sindicatos', id, {
    ...editado,
    id,
    nome,
    cnpj,
    base: {
      uf: uf.trim().toUpperCase(),
      municipios: municipios.split(',').flatMap(municipio => municipio.trim() || []),
    },
    ...(!guardado && { origem: { como: 'manual', em: agoraEmISO() } }),
  })
  return 'Sindicato gravado.'
}
