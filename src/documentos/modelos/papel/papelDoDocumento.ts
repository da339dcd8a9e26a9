/*
 * Assembles the full paper of a template or of an issued document. Title, body and footer are
 * filled from the same values and questions, then passed to montarPapel with the styles for the
 * body. Those styles are scoped to the doc-emp wrapper placed around the blocks, so the two must
 * keep the same class name.
 */
import { montarPapel, type Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import { type CampoVazio, preencherCampos } from '../campos/preencher'
import { textoLimpo, type Valores } from '../campos/valoresDosCadastros'
import { type ModeloDeDocumento, TIPOS_DE_DOCUMENTO } from '../modelo'
import { blocosEmHtml } from './blocosEmHtml'

// O papel usa "quadro" para a própria moldura, e zera as bordas e o recuo das células dela.
const ESTILO = `
.doc-emp{font-size:calc(var(--letra) + .5pt);line-height:1.55}
.doc-emp .bl{margin:0 0 3.4mm}
.doc-emp h3{margin:5mm 0 2mm;font-size:calc(var(--letra) + 1pt);font-weight:700;break-after:avoid}
.doc-emp>:first-child{margin-top:0}
.doc-emp .junto{break-inside:avoid}
.doc-emp ul,.doc-emp ol{padding-left:6mm}
.doc-emp li{margin:0 0 1.2mm}
.doc-emp .destaque{margin:0 0 4mm;padding:3mm 4mm;border:.25mm solid #94a3b8;border-radius:1.2mm;background:#f8fafc}
.doc-emp .destaque b{display:inline;font-size:inherit}
.doc-emp table.quadro{width:100%;height:auto;border-collapse:collapse;table-layout:fixed}
.doc-emp table.quadro>tbody,.doc-emp table.quadro>tbody>tr,.doc-emp table.quadro>tbody>tr>td{height:auto}
.doc-emp table.quadro>tbody>tr>td{padding:1.5mm 2.4mm;border:.2mm solid #cbd5e1;vertical-align:top;overflow-wrap:break-word}
.doc-emp table.quadro>tbody>tr>td.r{width:34%;background:#f8fafc;color:#475569}`

type TextosDoDocumento = Pick<ModeloDeDocumento, 'titulo' | 'tipo' | 'blocos' | 'campos' | 'rodape' | 'vias'>

interface PedidoDePapel extends Pick<Papel, 'marca' | 'layout' | 'emitidoEm' | 'selo'> {
  /** Um modelo, ou um documento emitido, que guarda a cópia do seu. */
  modelo: TextosDoDocumento
  valores: Valores
  /**
   * When absent, undefined is passed on and blocosEmHtml applies its own default, 'nome'.
   */
  vazio?: CampoVazio
  numero?: number | null
}

export function papelDoDocumento({ modelo, valores, vazio, layout, numero, ...resto }: PedidoDePapel): string {
  const { campos, vias } = modelo
  const preenchido = (texto: string) => preencherCampos(texto, valores, { campos, vazio })
  // A title that ends up empty once its fields are filled gives way to the name of the document
  // type.
  const titulo = textoLimpo(preenchido(modelo.titulo)) || TIPOS_DE_DOCUMENTO[modelo.tipo]
  const corpo = `<div class="doc-emp">${blocosEmHtml(modelo.blocos, valores, campos, vazio)}</div>`
  // Trimmed so that a footer of nothing but spaces counts as none and goes out as null.
  const rodape = preenchido(modelo.rodape).trim()
  // For two copies the same body string is used twice, so both carry identical text and clause
  // numbers. With number 12 and title 'Recibo', the identification is 'Nº 12' and the window title
  // 'Recibo 12'; without a number the first is null and the second is the title alone.
  return montarPapel({
    ...resto,
    relatorio: 'documento-da-empresa',
    // Sem dizer nada, vale o cabeçalho que a empresa desenhou.
    ...(layout === null && { layout }),
    titulo,
    identificacao: numero ? `Nº ${numero}` : null,
    corpo,
    ...(vias === 2 && { paginas: [corpo, corpo], vias: true }),
    estiloExtra: ESTILO,
    rodape: rodape ? escaparHtml(rodape) : null,
    tituloJanela: numero ? `${titulo} ${numero}` : titulo,
    densidade: 'confortavel',
  })
}
