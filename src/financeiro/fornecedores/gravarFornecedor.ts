import { enviarCertidao } from '@/data/arquivos/envios'
import { nomeSeguroDeArquivo } from '@/data/arquivos/nomes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { gravarOuFalhar } from '../pagar/chamadas'
import type { NomeSolto } from './listaDeFornecedores'
import { registroDoFornecedor } from './registroDoFornecedor'
import type { Fornecedor } from './tipos'

export async function anexarCertidao(fornecedorId: string, tipo: string, arquivo: File): Promise<void> {
  const { url, path: caminho } = await enviarCertidao(fornecedorId, tipo, arquivo)
  const nome = nomeSeguroDeArquivo(arquivo.name) || 'certidao'
  await updateItem('fornecedores', fornecedorId, {
    [`certidoesArquivos.${tipo}`]: { url, nome, em: agoraEmISO(), caminho },
  })
}

/** Responde quantos lançamentos ligou. */
export async function ligarLancamentos(fornecedor: Pick<Fornecedor, 'id' | 'nome'>, nomes: readonly NomeSolto[]) {
  const campos = { fornecedorId: fornecedor.id, fornecedorNome: fornecedor.nome }
  const despesas = nomes.flatMap(({ despesas }) => despesas)
  await gravarOuFalhar(despesas.map(({ id }) => ({ op: 'mudar', id, campos })))
  return despesas.length
}

export async function unificarLancamentos(nome: string, nomes: readonly NomeSolto[], empresaId: string) {
  const id = await addItem('fornecedores', registroDoFornecedor({ nome, empresaId }, true))
  return ligarLancamentos({ id, nome }, nomes)
}
