/*
 * Attaches certificate files to a supplier and ties expenses that have only a typed name to a
 * registered one. `unificarLancamentos` creates the supplier first, because `ligarLancamentos`
 * needs its id.
 */
import { onde } from '@nuvem/cliente/banco'
import { enviarCertidao } from '@/data/arquivos/envios'
import { nomeSeguroDeArquivo } from '@/data/arquivos/nomes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { gravarOuFalhar } from '../pagar/chamadas'
import { estaSolta } from './listaDeFornecedores'
import { registroDoFornecedor } from './registroDoFornecedor'
import type { Fornecedor } from './tipos'

export async function anexarCertidao(fornecedorId: string, tipo: string, arquivo: File): Promise<void> {
  // The upload comes first because the record stores the address and path it returns; if it fails,
  // the record is left untouched.
  const { url, path: caminho } = await enviarCertidao(fornecedorId, tipo, arquivo)
  const nome = nomeSeguroDeArquivo(arquivo.name) || 'certidao'
  await updateItem('fornecedores', fornecedorId, {
    [`certidoesArquivos.${tipo}`]: { url, nome, em: agoraEmISO(), caminho },
  })
}

/** Responde quantos lançamentos ligou. */
export async function ligarLancamentos(
  fornecedor: Pick<Fornecedor, 'id' | 'nome'>,
  nomes: string[],
  empresaId: string,
) {
  // The registered name replaces the typed one, so different spellings end up equal.
  const campos = { fornecedorId: fornecedor.id, fornecedorNome: fornecedor.nome }
  const comONome = await lerUmaVez('despesas', onde('fornecedorNome', 'in', nomes))
  // The query looks only at the name, so expenses already linked, excluded, of another origin or
  // outside the company are dropped here.
  const despesas = comONome.filter(despesa => estaSolta(despesa) && passaNaEmpresa(despesa.empresaId, empresaId))
  await gravarOuFalhar(despesas.map(({ id }) => ({ op: 'mudar', id, campos })))
  return despesas.length
}

export async function unificarLancamentos(nome: string, nomes: string[], empresaId: string) {
  const id = await addItem('fornecedores', registroDoFornecedor({ nome, empresaId }, true))
  return ligarLancamentos({ id, nome }, nomes, empresaId)
}
