/*
 * Turns an order into the text file for one operator, picking the writer from the layout id. Four
 * ids have writers of their own with fixed columns; any other id is looked up among the
 * spreadsheet layouts, which bring their own encoding, BOM and extension. The result carries
 * content, name and encoding together, so a caller needs no knowledge of the layout. Nothing is
 * validated on the way.
 */
import { palavras } from '@/data/texto/basico'
import type { ArquivoDaOperadora } from '../arquivoDaOperadora'
import { acharLayout } from '../planilhas/layouts'
import { escreverPlanilha, linhasDoArquivo } from '../planilhas/planilha'
import { entradaDoPedidoRioCard, gerarPedidoRioCard } from '../riocard/pedido'
import { entradaDoArquivoVR } from '../vr/entrada'
import { gerarArquivoVR } from '../vr/gerarArquivo'
import { gerarArquivoAlelo } from '../vt/alelo'
import { gerarArquivoApb } from '../vt/apb'
import type { PedidoDeArquivo } from './tipos'

/**
 * The ids here must match the branches of gerarArquivoDaOperadora. tradutores.ts also relies on
 * this list to choose the channel and the homologation key.
 */
const LEIAUTES_PROPRIOS = ['vr', 'riocard', 'apb', 'alelo'] as const

/** Os posicionais, de manual de operadora; os outros são as planilhas. */
export const ehLeiauteProprio = (id: string): id is (typeof LEIAUTES_PROPRIOS)[number] =>
  LEIAUTES_PROPRIOS.some(proprio => proprio === id)

/**
 * Empty parts are dropped before joining, so a missing cnpj or competencia leaves no doubled
 * hyphen in the file name.
 */
const deQuem = ({ sistema, razaoSocial, cnpj, competencia }: PedidoDeArquivo): string =>
  [...palavras(sistema), ...palavras(razaoSocial), cnpj, competencia].filter(Boolean).join('-')

/**
 * ISO-8859-1 spends one byte per character, so columns counted in characters are also columns in
 * bytes. A BOM would push the first record out of place.
 */
const posicional = ({
  conteudo,
  nomeArquivo,
}: Pick<ArquivoDaOperadora, 'conteudo' | 'nomeArquivo'>): ArquivoDaOperadora => ({
  conteudo,
  nomeArquivo,
  codificacao: 'iso-8859-1',
  bom: false,
})

/** Escreve o que vier: quem recusa é `conferirNoLeiaute`. */
export function gerarArquivoDaOperadora(layoutId: string, pedido: PedidoDeArquivo): ArquivoDaOperadora | null {
  if (layoutId === 'riocard') return posicional(gerarPedidoRioCard(entradaDoPedidoRioCard(pedido).entrada))
  if (layoutId === 'vr') return posicional(gerarArquivoVR(entradaDoArquivoVR(pedido).entrada))
  // These two writers return only text, so the name is built here, starting with apb-vt- or
  // alelo-vt-. The two branches above receive a name from their own writer.
  if (layoutId === 'apb' || layoutId === 'alelo')
    return posicional({
      conteudo: layoutId === 'apb' ? gerarArquivoApb(pedido) : gerarArquivoAlelo(pedido),
      nomeArquivo: `${layoutId}-vt-${deQuem(pedido)}.txt`,
    })
  const layout = acharLayout(layoutId)
  // Null means the id belongs to no known layout, which callers must tell apart from an empty
  // file.
  if (!layout) return null
  // The benefit of the order wins over the layout's type, since one layout can serve both meal and
  // food vouchers. A layout "vr-x" used for VA loses its prefix below and yields "va-x-…", not
  // "va-vr-x-…".
  const vale = pedido.beneficio === 'VA' ? 'va' : layout.tipo.toLowerCase()
  return {
    conteudo: escreverPlanilha(layout, linhasDoArquivo(layout, pedido), pedido.competencia),
    nomeArquivo: `${vale}-${layoutId.replace(/^v[rt]-/, '')}-${deQuem(pedido)}.${layout.extensao}`,
    codificacao: layout.codificacao,
    bom: layout.bom,
  }
}
