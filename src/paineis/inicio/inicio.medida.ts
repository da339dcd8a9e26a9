/*
 * Measures how long the home screen takes to open relative to the live presence screen, with a
 * large staff loaded. Both openings start from the same blank state and end when their figures are
 * on screen, so the ratio compares complete loads.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { abrirComMuitaGente } from '@ferramentas/medidas/muitaGente'
import { naPaginaSolta, type PaginaSolta } from '@ferramentas/medidas/paginaSolta'

async function deNovo(pagina: PaginaSolta, endereco: string): Promise<void> {
  // Going through the manifest unloads the application; waiting until no main element is left
  // keeps the next wait from being met by the previous screen.
  await pagina.abrir('/manifest.webmanifest')
  await pagina.ate(() => !document.querySelector('main'))
  await pagina.abrir(endereco)
}

/** Até nenhum cartão esperar por nada. */
async function abrirOInicio(pagina: PaginaSolta): Promise<void> {
  await deNovo(pagina, '/app/dashboard')
  await pagina.ate(
    () =>
      /\d+\/\d+/.test(document.querySelector('[data-bloco="presenca-agora"]')?.textContent ?? '') &&
      !document.querySelector('[data-grade-do-painel] [aria-label="Carregando"]'),
  )
}

async function abrirAPresenca(pagina: PaginaSolta): Promise<void> {
  await deNovo(pagina, '/app/ponto-tempo-real')
  await pagina.ate(() => /de \d+ esperados/.test(document.querySelector('main')?.textContent ?? ''))
}

export const medir: Medir = async () => {
  const servidor = await abrirComMuitaGente(['pontos_do_mes'])
  try {
    const valor = await naPaginaSolta(servidor, 'operacoes', pagina =>
      comparar(
        3,
        () => abrirOInicio(pagina),
        () => abrirAPresenca(pagina),
      ),
    )
    return { nome: 'com 5.000 pessoas, abrir o Início ÷ abrir "Presença em tempo real"', valor, limite: 2 }
  } finally {
    // In finally, so the server is closed even when an opening fails or times out.
    await servidor.fechar()
  }
}
