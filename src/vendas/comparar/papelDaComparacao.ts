/*
 * Builds the printable version of a scale comparison as HTML and hands it to montarPapel.
 * papelDaComparacao turns the result into escaped fragments, ladoALado renders the shared row list
 * as a table, and sections with nothing to report become empty strings that vanish when the body
 * is joined. The local helpers that wrap fragments insert them as they come, so text has to be
 * escaped before it reaches them.
 */
import { destaquesDoPapel, dinheiroDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel, type Papel } from '@/data/papel/documentoLayout'
import { escaparHtml as e } from '@/data/papel/html'
import type { ComparacaoDeEscalas } from './compararEscalas'
import { diferencaPorMes, LINHAS_DO_LADO_A_LADO, situacaoDaEscala } from './leituraDaComparacao'

const RODAPE =
  'Simulação: nada foi gravado. O custo de cada pessoa é o mesmo motor da proposta comercial; o menor custo é informação, não decisão.'

/**
 * The default joins the paragraphs, and a caller can pass a note box instead. Emptiness is still
 * decided by paragrafos, because the box is built even when the list is empty.
 */
const secaoSeHouver = (titulo: string, paragrafos: readonly string[], html = paragrafos.join('')) =>
  paragrafos.length ? secaoDoPapel(titulo, html) : ''
const emNota = (linhas: readonly string[]) => notaDoPapel(linhas.join('<br/>'), 'atencao')

function ladoALado({ escalas, maisBarata }: ComparacaoDeEscalas): string {
  const linha = (rotulo: string, textos: readonly string[], forte = false) => {
    // Escaping comes before the bold tags are added; in the other order the tags themselves would
    // print as text.
    const escrever = (texto: string) => (forte ? `<b>${e(texto)}</b>` : e(texto))
    return `<tr><td>${escrever(rotulo)}</td>${textos.map(texto => `<td class="dir">${escrever(texto)}</td>`).join('')}</tr>`
  }
  const situacoes = escalas.map(opcao => {
    const { rotulo } = situacaoDaEscala(opcao, maisBarata)
    // On paper a missing price reads as fitting, and pending data is listed in a section at the
    // end. The match is on the label text, so renaming it in situacaoDaEscala means changing it
    // here too.
    return rotulo === 'Falta dado' ? 'Cabe' : rotulo
  })
  return tabelaDoPapel(
    [
      { cabecalho: '', largura: '24%' },
      ...escalas.map(({ tipo }) => ({ cabecalho: tipo, alinhamento: 'direita' as const })),
    ],
    [
      linha('Situação', situacoes),
      ...LINHAS_DO_LADO_A_LADO.map(({ rotulo, texto, total, componente }) =>
        linha(componente ? `${rotulo} (por pessoa)` : rotulo, escalas.map(texto), total),
      ),
    ],
  )
}

interface Pedido {
  comparacao: ComparacaoDeEscalas
  /** O nome do posto. */
  posto: string
  marca: Papel['marca']
  cenario: readonly string[]
}

export function papelDaComparacao({ comparacao, posto, marca, cenario }: Pedido): string {
  const { escalas, maisBarata, porque, pendencias } = comparacao
  const barata = escalas.find(({ tipo }) => tipo === maisBarata)
  const diferencas = porque
    .filter(({ motivos }) => motivos.length)
    .map(
      ({ tipo, diferencaCentavos, motivos }) =>
        `<p><b>${e(tipo)}</b>: ${diferencaPorMes(diferencaCentavos)} — ${e(motivos.join('; '))}.</p>`,
    )
  const naoCabem = escalas
    .filter(({ cabe }) => !cabe)
    .map(({ tipo, motivo, comoResolver }) => `<b>${e(tipo)}</b>: ${e(motivo)} ${e(comoResolver)}`)
  // Options that do not fit are left out because naoCabem already explains them; the others need a
  // warning or a sobra to appear.
  const pesos = escalas
    .filter(({ cabe, avisos, sobra }) => cabe && (avisos.length || sobra))
    .map(({ tipo, avisos, sobra }) => {
      // Without sobra the first entry is undefined, and dropping it avoids a leading space in the
      // joined text.
      const textos = [sobra?.texto, ...avisos.map(({ texto }) => texto)].filter(Boolean)
      return `<p><b>${e(tipo)}</b>: ${e(textos.join(' '))}</p>`
    })
  const faltas = pendencias.map(({ oQueFalta, onde }) => `${e(oQueFalta)} — ${e(onde)}`)
  const destaques = destaquesDoPapel([
    { rotulo: 'Posto', valor: posto },
    ...(barata
      ? [
          {
            rotulo: 'Menor custo neste cenário',
            valor: barata.tipo,
            apoio: `${dinheiroDoPapel(barata.custoMensalCentavos!)} de custo por mês`,
          },
        ]
      : []),
  ])
  return montarPapel({
    relatorio: 'comparacao-escalas',
    marca,
    titulo: 'Comparação de escalas',
    tituloJanela: 'Comparação de escalas',
    identificacao: posto,
    orientacao: 'paisagem',
    densidade: 'compacta',
    rodape: RODAPE,
    corpo: [
      destaques,
      secaoDoPapel('Cenário', `<p>${e(cenario.join(' · '))}</p>`),
      secaoDoPapel('As escalas lado a lado', ladoALado(comparacao)),
      secaoSeHouver('Por que a diferença', diferencas),
      secaoSeHouver('O que não cabe', naoCabem, emNota(naoCabem)),
      secaoSeHouver('O que pesa em cada escala', pesos),
      secaoSeHouver('O que falta para a conta fechar', faltas, emNota(faltas)),
    ].join(''),
  })
}
