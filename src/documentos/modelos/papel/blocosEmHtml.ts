/*
 * Turns the blocks of a template into the HTML body of the paper. Blocks that do not go out are
 * filtered first; the others are rendered in order and joined. Bold marks and paragraph breaks are
 * read from the template text before the fields are filled, so a value cannot create either. The
 * clause counter is shared by all blocks of one call, which makes the order of rendering matter.
 */
import { assinaturasDoPapel } from '@/data/papel/blocos'
import { escaparHtml, textoEmHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import { blocoSai, type CampoVazio, preencherCampos } from '../campos/preencher'
import type { Valores } from '../campos/valoresDosCadastros'
import type { Alinhamento, BlocoDoModelo, PerguntaDoModelo } from '../modelo'

const EM_CSS: Record<Alinhamento, string> = {
  esquerda: 'left',
  centro: 'center',
  direita: 'right',
  justificado: 'justify',
}

const alinhado = (alinhamento: Alinhamento | undefined): string =>
  alinhamento ? ` style="text-align:${EM_CSS[alinhamento]}"` : ''

const semNada = (texto: string | undefined): boolean => !texto?.trim()

/** O corpo do papel, só com os blocos que saem. As cláusulas se numeram pelas que saem. */
export function blocosEmHtml(
  blocos: readonly BlocoDoModelo[],
  valores: Valores,
  campos: readonly PerguntaDoModelo[],
  vazio: CampoVazio = 'nome',
): string {
  const preenchido = (texto: string) => preencherCampos(texto, valores, { campos, vazio })
  // Fills first and escapes afterwards, so the values are escaped together with the template text.
  const puro = (texto: string) => escaparHtml(preenchido(texto))
  // O negrito é do modelo: a resposta com duas linhas, ou nenhuma, não pode deixar os asteriscos no papel.
  const emNegrito = (texto: string) => {
    // A bold stretch whose fields come out blank yields nothing instead of an empty tag.
    const cheio = preenchido(texto)
    return cheio.trim() && `<b>${textoEscapadoEmHtml(cheio)}</b>`
  }
  // Splitting with a capture group leaves the bold stretches at odd positions: 'a **b** c' gives
  // 'a ', 'b' and ' c', and index 1 is the bold one. The marks must open and close on the same
  // line.
  const rico = (texto: string) =>
    texto
      .split(/\*\*([^*\r\n]+)\*\*/)
      .map((trecho, i) => (i % 2 ? emNegrito(trecho) : textoEmHtml(preenchido(trecho))))
      .join('')
  // One or more blank lines separate paragraphs; a single line break stays inside its paragraph.
  const paragrafos = (texto: string, alinhamento: Alinhamento) =>
    texto
      .split(/(?:\r?\n){2,}/)
      .filter(paragrafo => paragrafo.trim())
      .map(paragrafo => `<p class="bl"${alinhado(alinhamento)}>${rico(paragrafo)}</p>`)
      .join('')
  // Starts over with each call and rises as a clause is rendered, so html must run exactly once
  // per block.
  let clausulas = 0

  function html(bloco: BlocoDoModelo): string {
    switch (bloco.tipo) {
      case 'titulo':
        return `<h3 class="bl junto"${alinhado(bloco.alinhamento)}>${puro(bloco.texto)}</h3>`
      case 'texto':
        return paragrafos(bloco.texto, bloco.alinhamento ?? 'justificado')
      case 'clausula': {
        // A first clause titled 'Prazo' reads 'Cláusula 1ª. Prazo'; without a title it is just
        // 'Cláusula 1ª'.
        const nome = semNada(bloco.titulo) ? '' : `. ${puro(bloco.titulo)}`
        return `<h3 class="bl">Cláusula ${++clausulas}ª${nome}</h3>${paragrafos(bloco.texto, 'justificado')}`
      }
      case 'lista': {
        const itens = bloco.itens.filter(item => !semNada(item)).map(item => `<li>${rico(item)}</li>`)
        const marca = bloco.ordenada ? 'ol' : 'ul'
        return itens.length ? `<${marca} class="bl">${itens.join('')}</${marca}>` : ''
      }
      case 'quadro': {
        // One filled cell is enough to keep a row. When no row is left the whole block disappears,
        // title included.
        const linhas = bloco.linhas
          .filter(({ rotulo, valor }) => !semNada(rotulo) || !semNada(valor))
          .map(({ rotulo, valor }) => `<tr><td class="r">${puro(rotulo)}</td><td>${rico(valor)}</td></tr>`)
        const titulo = bloco.titulo ? `<h3>${puro(bloco.titulo)}</h3>` : ''
        return linhas.length
          ? `<div class="bl junto">${titulo}<table class="quadro"><tbody>${linhas.join('')}</tbody></table></div>`
          : ''
      }
      case 'destaque':
        return semNada(bloco.texto) ? '' : `<div class="destaque junto">${rico(bloco.texto)}</div>`
      case 'assinaturas': {
        const lados = bloco.lados.filter(({ nome }) => !semNada(nome))
        if (!lados.length) return ''
        const linhas = assinaturasDoPapel(
          lados.map(({ nome, detalhe }) => ({
            rotuloVazio: preenchido(nome),
            dicaVazio: (detalhe && preenchido(detalhe)) || 'assinatura',
          })),
        )
        // Depends on the exact class attribute written by assinaturasDoPapel: if that text
        // changes, the replacement finds nothing and the top margin is lost without an error.
        return `<div class="junto">${linhas.replace('class="assinaturas"', 'class="assinaturas" style="margin-top:26px"')}</div>`
      }
      case 'imagem':
        return `<div class="bl junto" style="margin:6px 0 10px;text-align:${EM_CSS[bloco.alinhamento ?? 'esquerda']}"><img src="${escaparHtml(bloco.dataUrl)}" alt="" style="width:${bloco.larguraPct}%;max-width:100%"/></div>`
      case 'espaco':
        return `<div style="height:${bloco.alturaMm}mm"></div>`
      case 'quebra':
        return '<div style="break-before:page;page-break-before:always"></div>'
    }
  }
  // The filter must come before the rendering: of three clauses with the second left out, the
  // others are numbered 1 and 2.
  return blocos
    .filter(bloco => blocoSai(bloco, valores))
    .map(html)
    .join('')
}
