/*
 * Holds what the two RioCard files share: the check of the buyer's document and the frame that
 * puts a header before the body, numbers the records and names the file.
 */
import { limparDocumento } from '@/data/texto/documento'
import { cnpjComLetras } from '../arquivos/cnpjComLetras'
import { campoN, carimboDoArquivo, emLinhas } from '../arquivos/posicional'

export const LARGURA_DA_MATRICULA = 15
export const NOS_DADOS_DA_RIOCARD = 'em Parâmetros DP → Dados das operadoras → RioCard.'

export const problemaDoComprador = (documento: string): string | false =>
  cnpjComLetras(documento, 'RioCard') ||
  (![11, 12, 14].includes(limparDocumento(documento).length) &&
    'o documento do comprador (CNPJ da empresa) não tem 11, 12 ou 14 dígitos — confira em Administração → Empresas.')

export function arquivoDaRioCard(
  especie: 'PEDIDO' | 'CADUSU',
  versao: string,
  { documentoComprador, geradoEm }: { documentoComprador: string; geradoEm: Date },
  corpo: readonly string[],
) {
  const documento = campoN(documentoComprador, 14)
  // Numbering starts at the header, so the first body record is 00002 and `linhas` includes header
  // and trailer. The version keeps its dot here ('04.02') and loses it in the file name ('0402').
  const registros = [`01${especie}${versao}${documento}`, ...corpo]
  return {
    conteudo: emLinhas(registros.map((registro, i) => campoN(i + 1, 5) + registro)),
    nomeArquivo: `${especie}_${versao.replace('.', '')}_${documento}_${carimboDoArquivo(geradoEm)}.txt`,
    linhas: registros.length,
  }
}
