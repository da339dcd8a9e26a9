/*
 * Browser side of the bank file: it calls the server functions by name, hands the returned text to
 * the download helper and answers the sentence the screen shows. Server modules are imported as
 * types alone, so request and answer stay checked while no server code reaches the browser.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { EntradaDe } from '@nuvem/servidor/funcoes/funcao'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { formatarCentavos } from '@/data/texto/dinheiro'

type Funcao = typeof import('./servidor/gerarRemessaDeDespesas.funcao')

export const gerarRemessaDeDespesas = noServidor<Funcao>('gerarRemessaDeDespesas')

/** Baixa o arquivo e responde o aviso. Repetido com a mesma chave, baixa o mesmo arquivo. */
export async function gerarEBaixarRemessa(pedido: EntradaDe<Funcao['default']>): Promise<string> {
  // Only the first line of the server's message is kept; when that line is empty, the fixed
  // sentence takes its place.
  const gerada = await gerarRemessaDeDespesas(pedido).catch((erro: Error) => {
    throw new Error(erro.message.split('\n')[0] || 'Não consegui gerar o arquivo do banco.')
  })
  const { conteudo, nomeArquivo, totalRegistros, totalCentavos, favorecidosAgrupados } = gerada
  baixarArquivoDeTexto(conteudo, nomeArquivo)
  const fim = favorecidosAgrupados
    ? ` — ${favorecidosAgrupados} fornecedor(es) com mais de um título saíram num pagamento só.`
    : '. Suba no internet banking; as contas ficam “em remessa” até a conciliação.'
  return `Arquivo ${nomeArquivo} gerado: ${totalRegistros} pagamento(s) · ${formatarCentavos(totalCentavos)}${fim}`
}

export const segundaViaDaRemessa =
  noServidor<typeof import('./servidor/segundaViaDaRemessa.funcao')>('segundaViaDaRemessa')

export async function baixarDeNovo(arquivoId: string): Promise<string> {
  // A failure here reaches the caller as it is, unlike in gerarEBaixarRemessa, which rewrites the
  // message.
  const { conteudo, nomeArquivo } = await segundaViaDaRemessa({ arquivoId })
  baixarArquivoDeTexto(conteudo, nomeArquivo)
  return `Arquivo ${nomeArquivo} baixado de novo. Só o suba se ele ainda não foi ao banco.`
}
