import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { paraComparar } from '@/data/texto/basico'
import { limparDocumento, raizDoDocumento } from '@/data/texto/documento'
import { ORIGEM_DA_RESCISAO } from '@/folha/rescisao/rescisaoConfirmada'
import type { Fornecedor } from './tipos'

const indexar = (fornecedores: readonly Fornecedor[]) => ({
  porId: mapaPorId(fornecedores),
  porDocumento: agruparPor(fornecedores, ({ cnpj }) => limparDocumento(cnpj)),
  porNome: agruparPor(fornecedores, ({ nome }) => paraComparar(nome)),
  porFantasia: agruparPor(fornecedores, ({ nomeFantasia }) => paraComparar(nomeFantasia)),
})

const indices = new WeakMap<readonly Fornecedor[], ReturnType<typeof indexar>>()

const unico = (achados: readonly Fornecedor[] = []) => (new Set(achados).size === 1 ? achados[0] : undefined)

const documentoInteiro = (texto: string | undefined) => {
  const documento = limparDocumento(texto)
  return documento.length >= 11 ? documento : ''
}

/** Um homônimo não recebe pelo outro. */
const saoDeOutros = (um: string, outro: string) => !!um && !!outro && raizDoDocumento(um) !== raizDoDocumento(outro)

export type DeQuemE = Pick<
  Despesa,
  'fornecedorId' | 'fornecedorDocumento' | 'fornecedorNome' | 'origem' | 'origemCampo' | 'comissao'
>

/** O acerto de quem saiu, o reembolso e a comissão levam o nome da pessoa: o fornecedor que se chama assim é quase sempre outro. */
const levaNomeDePessoa = ({ origem, origemCampo, comissao }: DeQuemE): boolean =>
  origem === ORIGEM_DA_RESCISAO || !!origemCampo || !!comissao

/** Pelo id, pelo documento ou pelo nome, e só quando não há dúvida de qual é. */
export function fornecedorDaDespesa(despesa: DeQuemE, fornecedores: readonly Fornecedor[]): Fornecedor | null {
  if (!indices.has(fornecedores)) indices.set(fornecedores, indexar(fornecedores))
  const { porId, porDocumento, porNome, porFantasia } = indices.get(fornecedores)!
  const documento = documentoInteiro(despesa.fornecedorDocumento)
  const nome = levaNomeDePessoa(despesa) ? '' : paraComparar(despesa.fornecedorNome)
  const achado = porId.get(despesa.fornecedorId ?? '') ?? unico(documento ? porDocumento.get(documento) : undefined)
  if (achado) return achado
  const peloNome = unico(nome ? [...(porNome.get(nome) ?? []), ...(porFantasia.get(nome) ?? [])] : [])
  return peloNome && !saoDeOutros(documento, documentoInteiro(peloNome.cnpj)) ? peloNome : null
}
