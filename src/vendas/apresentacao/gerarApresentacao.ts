import { embutirFontes } from '@/data/fontes/embutirFontes'
import { layoutsPorId } from '../layouts/catalogo'
import type { TextosDaProposta } from '../propostas/tipos'
import { montarContextoDoDeck } from './contexto'
import { montarPaginaDoDeck } from './exportar'
import { imagensDoDeck } from './imagens'
import { carregarImagensDoEstudio } from './imagensGuardadas'
import { juntarImagensRepetidas } from './juntarImagens'
import { listasCortadas, slidesDoDeck } from './slidesDoDeck'
import type { DadosDaProposta, DeckDaApresentacao } from './tipos'

interface ApresentacaoDaProposta {
  deck: DeckDaApresentacao
  dados: DadosDaProposta
  T: TextosDaProposta
  marca: { cor: string | null; logoDataUrl?: string | null }
}

export interface ApresentacaoGerada {
  /** O arquivo que se baixa: abre em qualquer lugar, sem rede. */
  html: string
  /** A mesma página para `abrirApresentacao` e para o PDF, com cada imagem no lugar dela. */
  pagina: string
  aviso: string | null
}

export async function gerarHtmlDaApresentacao({
  deck,
  dados,
  T,
  marca,
  titulo,
}: ApresentacaoDaProposta & { titulo: string }): Promise<ApresentacaoGerada> {
  const citadas = imagensDoDeck(deck)
  const imagens = await carregarImagensDoEstudio(citadas)
  const contexto = montarContextoDoDeck(deck, {
    dados,
    T,
    imagens,
    logo: marca.logoDataUrl,
    corDaEmpresa: marca.cor,
  })
  const { html: pagina } = montarPaginaDoDeck(contexto, layoutsPorId, { titulo, presenter: true })
  const faltam = citadas.length - Object.keys(imagens).length
  const quantas = faltam === 1 ? '1 imagem não carregou' : `${faltam} imagens não carregaram`
  return {
    html: await embutirFontes(juntarImagensRepetidas(pagina)),
    pagina,
    aviso: faltam ? `${quantas} (conexão?) e ficou fora — gere de novo em instantes.` : null,
  }
}

/** O que o cliente não vai ler nos slides; o que a proposta escondeu de propósito não conta. */
export function foraDaApresentacao({ deck, dados, T, marca }: ApresentacaoDaProposta) {
  const contexto = montarContextoDoDeck(deck, { dados, T, logo: marca.logoDataUrl, corDaEmpresa: marca.cor })
  const motivos = slidesDoDeck(contexto, layoutsPorId)
    .fora.filter(({ deProposito, emSilencio }) => !deProposito && !emSilencio)
    .map(({ motivo }) => motivo)
  return { slides: [...new Set(motivos)], listas: listasCortadas(contexto, layoutsPorId) }
}
