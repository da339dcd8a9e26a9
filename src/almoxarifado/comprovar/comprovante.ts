/*
 * Builds the printable receipt of a warehouse document and sends it to a print window or to a PDF.
 * Both ways go through papelDoComprovante, which gathers the QR image, the photo and the signature
 * drawing, then joins the sections into one HTML string for montarPapel. A QR or photo that fails
 * only leaves its part out, while a failed read of the signature rejects the whole build. For the
 * two images in the request, undefined means "fetch what is stored" and null means "there is
 * none", so callers must not swap them.
 */
import { lerDocumento } from '@nuvem/cliente/banco'
import { dataHoraBr } from '@/data/calendario/textos'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import {
  assinaturasDoPapel,
  dataDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  secaoDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type ColunaDeRegistros, comApoio, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { exportarPdf } from '@/data/pdf/pdfDoDocumento'
import { imagemDoQr } from '@/data/qr/desenhoDoQr'
import { motivoDoErro } from '@/sessao/erros/frases'
import { dataHoraDoAlmox, dinheiroDoAlmox, quantidadeComUnidade } from '../itens/textosDoItem'
import { qrDoComprovante } from '../saldos/codigos'
import { fraseDoRostoNoPapel, resumoDaComprovacao } from '../saldos/comprovacao'
import { contraparteDoDocumento, tituloDoDocumento, totaisDasLinhas } from '../saldos/textosDoDocumento'
import { CONDICOES_DA_DEVOLUCAO, rotuloDoMotivo, rotuloDoTipo } from '../saldos/vocabulario'
import type { DesenhoDaAssinatura, DocumentoDoAlmoxarifado, LinhaDoDocumento } from '../tiposDoMaterial'
import { abrirFotoProtegida, blocoDaConfirmacao } from './confirmacaoNoPapel'

export interface PedidoDoComprovante {
  documento: DocumentoDoAlmoxarifado
  marca: MarcaDoPapel
  /** A foto que ainda está na tela; nulo é nenhuma. Sem dizer, busca-se a do documento. */
  fotoDataUrl?: string | null
  /** O desenho que ainda está na tela; sem dizer, busca-se o guardado. */
  assinaturaDataUrl?: string | null
  /** Só para quem pode ver os custos. */
  comValores?: boolean
}

/**
 * A run of characters other than unaccented letters, digits and hyphens becomes a single hyphen:
 * "ENT 12/2024" gives "ENT-12-2024.pdf". A null, undefined or empty number gives
 * "comprovante.pdf".
 */
export const nomeDoPdf = (numero: string | null | undefined): string =>
  `${(numero || 'comprovante').replace(/[^A-Za-z0-9-]+/g, '-')}.pdf`

function qrDe({ id }: DocumentoDoAlmoxarifado): string | null {
  try {
    return imagemDoQr(qrDoComprovante(id))
  } catch (erro) {
    // A failure here costs only the code: blocoDeConferencia turns the null into an empty section
    // and the rest of the paper is still built.
    console.warn('[almoxarifado] não consegui gerar o QR do comprovante', erro)
    return null
  }
}

async function fotoDe({ documento, fotoDataUrl }: PedidoDoComprovante): Promise<string | null> {
  const caminho = documento.fotoComprovacao?.caminho
  // An image given by the caller wins, and so does an explicit null, which skips the fetch even
  // when the document has a path. Undefined with no path also ends as null.
  if (fotoDataUrl !== undefined || !caminho) return fotoDataUrl ?? null
  // The photo may be refused or still be waiting on another device. Catching it here keeps the
  // Promise.all in papelDoComprovante from rejecting because of it.
  return abrirFotoProtegida(caminho).catch(erro => {
    console.warn('[almoxarifado] o comprovante sai sem a foto do momento', erro)
    return null
  })
}

/** Sem o desenho o papel pareceria não assinado: a falha chega a quem o pediu. */
export async function lerDesenhoDaAssinatura(documentoId: string): Promise<string | null> {
  const guardado = await lerDocumento(docDoAmbiente('almox_assinaturas', documentoId))
  // A document with no drawing reads as null, unlike a failed read, which rejects.
  return guardado.data<DesenhoDaAssinatura>()?.dataUrl ?? null
}

async function desenhoDe({ documento, assinaturaDataUrl }: PedidoDoComprovante): Promise<string | null> {
  // The stored drawing is read only when the document records a signature; an unsigned one costs
  // no read.
  if (assinaturaDataUrl !== undefined || !documento.assinatura) return assinaturaDataUrl ?? null
  return lerDesenhoDaAssinatura(documento.id)
}

const COLUNAS: readonly ColunaDeRegistros<LinhaDoDocumento>[] = [
  {
    cabecalho: 'Material',
    // The name comes first and the rest are supporting details, each present only if the line has
    // it. The validity date hangs on the CA number, so a date without a number prints nothing. A
    // state outside CONDICOES_DA_DEVOLUCAO finds no label and yields undefined.
    celula: ({ nome, ca, caValidade, lote, devolverAte, estado }) =>
      comApoio(
        nome,
        ca && `CA ${ca}${caValidade ? `, válido até ${dataDoPapel(caValidade)}` : ''}`,
        lote && `Lote ${lote}`,
        devolverAte && `Devolver até ${dataDoPapel(devolverAte)}`,
        CONDICOES_DA_DEVOLUCAO.find(({ valor }) => valor === estado)?.rotulo,
      ),
  },
  { cabecalho: 'Tamanho', largura: '14%', alinhamento: 'centro', celula: ({ tamanho }) => escaparHtml(tamanho || '—') },
  {
    cabecalho: 'Quantidade',
    largura: '18%',
    alinhamento: 'direita',
    celula: ({ quantidade, unidade }) => escaparHtml(quantidadeComUnidade(quantidade, unidade)),
  },
]

/**
 * Kept apart from COLUNAS because papelDoComprovante adds it only when the caller asked for values
 * and the document is an entrada.
 */
const COLUNA_DO_CUSTO: ColunaDeRegistros<LinhaDoDocumento> = {
  cabecalho: 'Custo unitário',
  largura: '16%',
  alinhamento: 'direita',
  celula: ({ custoUnitarioCentavos }) => escaparHtml(dinheiroDoAlmox(custoUnitarioCentavos)),
}

function destaques(documento: DocumentoDoAlmoxarifado): string {
  const { quando, tipo, localNome, motivo } = documento
  const { nome, apoio, pessoa } = contraparteDoDocumento(documento)
  // The cast lets any type index this table. A type outside these three gives undefined and falls
  // to the test on destino below: "Recebido por" when there is a destination, "Motivo" when there
  // is none. The reason goes under the warehouse name only in the first case.
  const rotulo = { entrada: 'Fornecedor', devolucao: 'Devolvido por', transferencia: 'Para' } as Record<string, string>
  const { itens, unidades } = totaisDasLinhas(documento.linhas)
  return destaquesDoPapel([
    {
      rotulo: rotulo[tipo] ?? (documento.destino ? 'Recebido por' : 'Motivo'),
      valor: nome,
      apoio: documento.destino || pessoa ? apoio : null,
    },
    { rotulo: 'Data', valor: dataHoraDoAlmox(quando) },
    { rotulo: 'Almoxarifado', valor: localNome || '—', apoio: documento.destino ? rotuloDoMotivo(tipo, motivo) : null },
    { rotulo: 'Itens', valor: `${itens}`, apoio: `${unidades.toLocaleString('pt-BR')} no total` },
  ])
}

function assinaturas(
  { assinatura, quando, criadoPor, destino }: DocumentoDoAlmoxarifado,
  desenho: string | null,
): string {
  // The name on the signature wins over the destination's. A sector is not a person who can sign,
  // so an unsigned document for one leaves null and the blank line reads "Quem recebe"; for a
  // named person it shows that name.
  const recebe = assinatura?.nome ?? (destino?.tipo === 'setor' ? null : destino?.nome)
  return assinaturasDoPapel([
    {
      nome: recebe,
      rubricaDataUrl: desenho,
      detalhes: [assinatura?.documento, `Assinado em ${dataHoraDoAlmox(quando)}`],
      rotuloVazio: recebe || 'Quem recebe',
    },
    { rotuloVazio: criadoPor?.nome || 'Almoxarifado', dicaVazio: 'Almoxarifado' },
  ])
}

const TAMANHO_DO_DESENHO = '.assin.feita img{height:56px;max-width:180px}'

const blocoDeConferencia = (qr: string | null, { numero }: DocumentoDoAlmoxarifado): string => {
  // The instruction goes away together with the image, since it asks the reader to scan a code
  // that would not be on the paper.
  if (!qr) return ''
  return `<div style="display:flex;gap:4mm;align-items:center;break-inside:avoid"><img src="${qr}" alt="Código do comprovante" style="width:26mm;height:26mm"/><div>Para conferir este comprovante, leia o código na tela do almoxarifado. O documento ${escaparHtml(numero)} tem de dizer o mesmo que este papel.</div></div>`
}

export async function papelDoComprovante(pedido: PedidoDoComprovante): Promise<string> {
  const { documento, marca, comValores = false } = pedido
  const qr = qrDe(documento)
  // Both reads run at once. The photo settles to null on a failed download, but a rejected drawing
  // stops the build here, before any HTML exists.
  const [foto, desenho] = await Promise.all([fotoDe(pedido), desenhoDe(pedido)])
  const { numero, linhas, tipo, observacao, confirmacaoFacial, fotoComprovacao } = documento
  // The wording follows what was actually loaded, not what the document claims: a photo that is
  // recorded but could not be opened counts as absent.
  const prova = { temFoto: !!foto, temDesenho: !!desenho }
  const forma = resumoDaComprovacao(confirmacaoFacial, { ...prova, motivoSemFoto: fotoComprovacao?.motivo })
  const colunas = [...COLUNAS, comValores && tipo === 'entrada' && COLUNA_DO_CUSTO]
  return montarPapel({
    relatorio: 'comprovante-almoxarifado',
    marca,
    titulo: tituloDoDocumento(documento),
    identificacao: numero,
    selo: { texto: documento.estornadoPor ? 'Estornado' : rotuloDoTipo(tipo) },
    corpo: [
      destaques(documento),
      secaoDoPapel('Material', tabelaDeRegistros(colunas, linhas, 'Documento sem linhas.')),
      observacao ? secaoDoPapel('Observação', `<p>${escaparHtml(observacao)}</p>`) : '',
      forma && blocoDaConfirmacao({ texto: fraseDoRostoNoPapel(confirmacaoFacial, prova), fotoDataUrl: foto, forma }),
      blocoDeConferencia(qr, documento),
      assinaturas(documento, desenho),
    ].join(''),
    densidade: densidadePelasLinhas(linhas.length + 8),
    estiloExtra: TAMANHO_DO_DESENHO,
    rodape: `Emitido em ${dataHoraBr(Date.now())}.`,
    tituloJanela: `Comprovante — ${numero}`,
  })
}

/** Chama-se no clique: a janela se abre antes de qualquer espera. Responde a frase do que não deu certo, ou nulo. */
export async function imprimirComprovante(pedido: PedidoDoComprovante): Promise<string | null> {
  // Null has two meanings here: the paper goes on the current screen, or the browser blocked the
  // window. The next line asks papelNaPropriaTela again to tell them apart.
  const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
  if (!janela && !papelNaPropriaTela()) return 'Libere os pop-ups deste site para imprimir o comprovante.'
  try {
    return abrirPapel(await papelDoComprovante(pedido), 'o comprovante', janela)
  } catch (erro) {
    // The window was opened blank before the build, so a failure would otherwise leave an empty
    // tab behind.
    janela?.close()
    return `Não consegui montar o comprovante: ${motivoDoErro(erro)}.`
  }
}

/**
 * Unlike imprimirComprovante, this turns no failure into a sentence: the promise rejects and the
 * caller has to handle it.
 */
export const pdfDoComprovante = async (pedido: PedidoDoComprovante): Promise<void> => {
  await exportarPdf(await papelDoComprovante(pedido), nomeDoPdf(pedido.documento.numero))
}
