/*
 * Derives the texts that describe a stock document: its title, the other party, a supporting line
 * and the totals. contraparteDoDocumento prefers the destination and turns to fields of the
 * document type only when there is none, taking the supporting line from apoioDoDestino.
 * Everything is computed from the document passed in, and blank names become a dash or a fixed
 * phrase.
 */
import { comPontos } from '@/data/texto/basico'
import type {
  DestinoDoAlmoxarifado,
  DocumentoDoAlmoxarifado,
  LinhaDoDocumento,
  TipoDeMovimentoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { emMilesimos, quantidadeDaLinha } from './quantidades'
import { rotuloDoMotivo } from './vocabulario'

/** Quem recebe ou devolve, numa chave só; "" sem destino. */
export function chaveDoDestino(destino: DestinoDoAlmoxarifado | null | undefined): string {
  if (!destino) return ''
  if (destino.tipo === 'pessoa') return `pessoa|${destino.funcionarioId}`
  // The prefix keeps a person and a posto with equal ids apart. A setor has no id here, so its
  // name is trimmed and lowercased: " Limpeza " and "limpeza" both give setor|limpeza.
  return destino.tipo === 'posto' ? `posto|${destino.postoId}` : `setor|${destino.nome.trim().toLowerCase()}`
}

const TITULOS: Readonly<Record<TipoDeMovimentoDoAlmoxarifado, string>> = {
  entrada: 'Nota de entrada de material',
  saida: 'Nota de retirada de material',
  devolucao: 'Comprovante de devolução de material',
  transferencia: 'Guia de transferência de material',
  ajuste: 'Ajuste de estoque',
  perda: 'Registro de perda ou extravio',
}

type ParaOTitulo = Pick<DocumentoDoAlmoxarifado, 'tipo' | 'destino' | 'estornaDocumentoId'>

export function tituloDoDocumento({ tipo, destino, estornaDocumentoId }: ParaOTitulo): string {
  // A saida to a person is titled as a delivery receipt; to a posto, a setor or no destination it
  // keeps the title from TITULOS.
  const aUmaPessoa = tipo === 'saida' && destino?.tipo === 'pessoa'
  const titulo = aUmaPessoa ? 'Comprovante de entrega de material' : TITULOS[tipo]
  // The fallback covers a recorded type absent from TITULOS. The reversal prefix goes before
  // either one.
  return (estornaDocumentoId ? 'Estorno — ' : '') + (titulo ?? 'Documento do almoxarifado')
}

export function apoioDoDestino(destino: DestinoDoAlmoxarifado | null | undefined): string {
  if (!destino) return ''
  if (destino.tipo === 'pessoa')
    return comPontos('Pessoa', destino.matricula && `mat. ${destino.matricula}`, destino.postoNome)
  return destino.tipo === 'posto' ? comPontos('Posto', destino.clienteNome) : 'Setor'
}

export interface Contraparte {
  nome: string
  apoio: string
  pessoa: boolean
}

type ParaAContraparte = Pick<
  DocumentoDoAlmoxarifado,
  'tipo' | 'destino' | 'fornecedorNome' | 'notaFiscal' | 'localDestinoNome' | 'motivo'
>

/** De quem veio ou para quem foi o material. */
export function contraparteDoDocumento(documento: ParaAContraparte): Contraparte {
  const { tipo, destino, fornecedorNome, notaFiscal, localDestinoNome, motivo } = documento
  // Tested before the type, so a document with a destination shows it whatever its tipo.
  if (destino) return { nome: destino.nome || '—', apoio: apoioDoDestino(destino), pessoa: destino.tipo === 'pessoa' }
  if (tipo === 'entrada')
    return {
      nome: fornecedorNome || 'Sem fornecedor',
      apoio: notaFiscal ? `NF ${notaFiscal}` : 'Sem nota fiscal',
      pessoa: false,
    }
  if (tipo === 'transferencia') return { nome: localDestinoNome || '—', apoio: 'Para o almoxarifado', pessoa: false }
  // What remains has neither destination nor supplier, so the reason takes the name's place: an
  // ajuste with contagem shows "Diferença na contagem".
  return { nome: rotuloDoMotivo(tipo, motivo) || '—', apoio: 'Motivo', pessoa: false }
}

/**
 * itens counts lines, not distinct items: the same boot in two sizes counts as 2. No lines gives
 * zero for both.
 */
export const totaisDasLinhas = (
  linhas: readonly Pick<LinhaDoDocumento, 'quantidade'>[],
): { itens: number; unidades: number } => ({
  itens: linhas.length,
  unidades: emMilesimos(linhas.reduce((soma, linha) => soma + quantidadeDaLinha(linha), 0)),
})
