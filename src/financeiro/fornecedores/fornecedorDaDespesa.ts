import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { palavras } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import type { Despesa } from '../despesa'
import type { Fornecedor } from './tipos'

const nomeParaComparar = (nome: string | undefined): string => palavras(nome).join(' ')

const indexar = (fornecedores: readonly Fornecedor[]) => ({
  porId: mapaPorId(fornecedores),
  porDocumento: agruparPor(fornecedores, ({ cnpj }) => limparDocumento(cnpj)),
  porNome: agruparPor(fornecedores, ({ nome }) => nomeParaComparar(nome)),
  porFantasia: agruparPor(fornecedores, ({ nomeFantasia }) => nomeParaComparar(nomeFantasia)),
})

const indices = new WeakMap<readonly Fornecedor[], ReturnType<typeof indexar>>()

const unico = (achados: readonly Fornecedor[] = []) => (new Set(achados).size === 1 ? achados[0] : undefined)

/** Pelo id, pelo documento ou pelo nome, e só quando não há dúvida de qual é. */
export function fornecedorDaDespesa(
  despesa: Pick<Despesa, 'fornecedorId' | 'fornecedorDocumento' | 'fornecedorNome'>,
  fornecedores: readonly Fornecedor[],
): Fornecedor | null {
  if (!indices.has(fornecedores)) indices.set(fornecedores, indexar(fornecedores))
  const { porId, porDocumento, porNome, porFantasia } = indices.get(fornecedores)!
  const documento = limparDocumento(despesa.fornecedorDocumento)
  const nome = nomeParaComparar(despesa.fornecedorNome)
  return (
    porId.get(despesa.fornecedorId ?? '') ??
    unico(documento.length >= 11 ? porDocumento.get(documento) : []) ??
    unico(nome ? [...(porNome.get(nome) ?? []), ...(porFantasia.get(nome) ?? [])] : []) ??
    null
  )
}
