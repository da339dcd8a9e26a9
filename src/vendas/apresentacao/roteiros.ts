/*
 * O que faz um deck se apresentar e dizer quanto foi lido. O código destas funções também vai escrito dentro do arquivo
 * exportado: nenhuma pode usar nada de fora dela. No app, quem as chama é a tela, na janela que ela abriu, porque a
 * política do site não deixa rodar script escrito na página.
 */

export interface VariaveisDoDeck {
  /** Uma por slide que sai. */
  __notasDoDeck: string[]
  __larguraDoSlide: number
  __alturaDoSlide: number
}

export type JanelaDoDeck = Window &
  typeof globalThis &
  Partial<VariaveisDoDeck> & {
    /** O slide no palco, desde 0; nulo fora da apresentação. */
    __slideAtual?: number | null
  }

/** O que a página que mostra o deck do cliente recebe dele: quanto tempo em cada slide, desde que se abriu. */
export interface LeituraDoDeck {
  tkLeitura: { ms: number[]; fim: boolean }
}

/** Põe no lugar as imagens que o arquivo guarda uma vez só. */
export function mostrarImagensDoDeck(janela: JanelaDoDeck): void {
  const raiz = janela.getComputedStyle(janela.document.documentElement)
  for (const imagem of janela.document.querySelectorAll<HTMLImageElement>('img[data-tk-src]')) {
    const valor = raiz.getPropertyValue(`--tk-${imagem.dataset.tkSrc}`).trim()
    const endereco = /^url\(\s*["']?(.*?)["']?\s*\)$/.exec(valor)?.[1] ?? ''
    if (endereco.startsWith('data:image/')) imagem.src = endereco
  }
}

/** Só no arquivo: na janela do app, quem liga o botão de imprimir é `abrirPapel`. */
export function ligarImpressao(janela: JanelaDoDeck): void {
  janela.document.querySelector('[data-imprimir]')?.addEventListener('click', () => janela.print())
}

/** A pilha de slides e a apresentação em tela cheia. */
export function roteiroDoApresentador(janela: JanelaDoDeck): void {
  const documento = janela.document
  const corpo = documento.body
  const pilha = documento.querySelector('.tk-pilha')
  const palco = documento.querySelector('.tk-palco')
  if (!pilha || !palco) return
  const slides = [...pilha.querySelectorAll<HTMLElement>('.tk-sl')]
  const contador = documento.querySelector('.tk-cont')
  const cronometro = documento.querySelector('.tk-tempo')
  const notas = documento.querySelector('.tk-notas')
  const largura = janela.__larguraDoSlide || 1600
  const altura = janela.__alturaDoSlide || 900
  let atual = 0
  let apresentando = false
  let inicio = 0
  let relogio = 0
  let toqueEm = 0
  let toque = { x: 0, y: 0 }
  let doisDedos = false

  // Enquanto um slide passa da borda, o celular diz que a janela é mais larga do que é; a raiz do documento, não.
  const tela = documento.documentElement
  const ajustarPilha = () => {
    const zoom = Math.max(0.2, Math.min(1, (tela.clientWidth - 48) / largura))
    corpo.style.setProperty('--zoom-tela', String(zoom))
  }
  // Num celular em pé, um slide deitado só se lê virado: ocupa a tela toda, e quem lê vira o aparelho.
  const virado = () =>
    largura > altura && tela.clientHeight > tela.clientWidth && janela.matchMedia('(hover:none)').matches
  const ajustarPalco = () => {
    const slide = palco.firstElementChild as HTMLElement | null
    const [lado, alto] = virado() ? [altura, largura] : [largura, altura]
    const escala = Math.min(tela.clientWidth / lado, tela.clientHeight / alto)
    if (slide) slide.style.transform = `translate(-50%,-50%)${virado() ? ' rotate(90deg)' : ''} scale(${escala})`
  }
  const mostrar = (indice: number) => {
    if (!slides.length) return
    atual = Math.max(0, Math.min(slides.length - 1, indice))
    palco.replaceChildren(slides[atual]!.cloneNode(true))
    ajustarPalco()
    if (contador) contador.textContent = `${atual + 1} / ${slides.length}`
    if (notas) notas.textContent = janela.__notasDoDeck?.[atual] || 'Sem notas neste slide.'
    janela.__slideAtual = atual
  }
  const marcarTempo = () => {
    const segundos = Math.floor((Date.now() - inicio) / 1000)
    if (cronometro) cronometro.textContent = `${Math.floor(segundos / 60)}:${String(segundos % 60).padStart(2, '0')}`
  }
  const comecar = () => {
    if (apresentando || !slides.length) return
    apresentando = true
    corpo.classList.add('tk-apresentando')
    inicio = Date.now()
    mostrar(atual)
    marcarTempo()
    relogio = janela.setInterval(marcarTempo, 1000)
    // Sem tela cheia, ou se o navegador a recusa, a apresentação segue na janela.
    if (documento.fullscreenEnabled) documento.documentElement.requestFullscreen().then(ajustarPalco, () => {})
  }
  const parar = () => {
    if (!apresentando) return
    apresentando = false
    corpo.classList.remove('tk-apresentando', 'tk-com-notas')
    palco.replaceChildren()
    janela.__slideAtual = null
    janela.clearInterval(relogio)
    if (documento.fullscreenElement) documento.exitFullscreen().catch(() => {})
  }
  // Com o slide virado, a direita de quem lê é a de baixo da janela; de quem não virou o aparelho, ainda é a direita.
  const pelaMetade = (x: number, y: number) => {
    const lugar = x / tela.clientWidth
    const adiante = virado() ? lugar + y / tela.clientHeight >= 1 : lugar >= 0.5
    mostrar(atual + (adiante ? 1 : -1))
  }

  const teclas: Record<string, () => void> = {
    Home: () => mostrar(0),
    End: () => mostrar(slides.length - 1),
    n: () => corpo.classList.toggle('tk-com-notas'),
    N: () => corpo.classList.toggle('tk-com-notas'),
    Escape: parar,
  }
  for (const tecla of ['ArrowRight', 'ArrowDown', 'PageDown', ' ', 'Enter']) teclas[tecla] = () => mostrar(atual + 1)
  for (const tecla of ['ArrowLeft', 'ArrowUp', 'PageUp', 'Backspace']) teclas[tecla] = () => mostrar(atual - 1)

  ajustarPilha()
  janela.addEventListener('resize', () => {
    ajustarPilha()
    ajustarPalco()
  })
  documento.querySelector('[data-apresentar]')?.addEventListener('click', evento => {
    // O mesmo clique, mais acima, passaria o slide.
    evento.stopPropagation()
    comecar()
  })
  for (const [indice, slide] of slides.entries())
    slide.addEventListener('click', evento => {
      // Pequeno demais para se ler na pilha, um toque o abre grande.
      if (!janela.matchMedia('(hover:none)').matches || tela.clientWidth > largura / 2) return
      evento.stopPropagation()
      atual = indice
      comecar()
    })
  const sair = documento.querySelector('.tk-sair')
  sair?.addEventListener('click', parar)
  documento.addEventListener('keydown', evento => {
    if (!apresentando || !Object.hasOwn(teclas, evento.key)) return
    if (evento.key.length > 1 || evento.key === ' ') evento.preventDefault()
    teclas[evento.key]!()
  })
  documento.addEventListener('fullscreenchange', () => {
    if (documento.fullscreenElement) ajustarPalco()
    else parar()
  })
  documento.addEventListener(
    'touchstart',
    evento => {
      const { clientX: x = 0, clientY: y = 0 } = evento.touches[0] ?? {}
      toque = { x, y }
      doisDedos = evento.touches.length > 1
    },
    { passive: true },
  )
  const foraDoPalco = ({ target }: Event) => [notas, sair].some(parte => parte?.contains(target as Node))
  documento.addEventListener('touchend', evento => {
    if (!apresentando || foraDoPalco(evento)) return
    toqueEm = Date.now()
    // Quem amplia o slide para ler, ou arrasta o que ampliou, não quer passar ao próximo.
    if (doisDedos || (janela.visualViewport?.scale ?? 1) > 1.05) return
    const { clientX: x = 0, clientY: y = 0 } = evento.changedTouches[0] ?? {}
    const [deLado, deAlto] = [x - toque.x, y - toque.y]
    const andou = virado() && Math.abs(deAlto) > Math.abs(deLado) ? deAlto : deLado
    if (Math.abs(andou) > 40) mostrar(atual + (andou < 0 ? 1 : -1))
    else pelaMetade(x, y)
  })
  documento.addEventListener('click', evento => {
    // Depois de um toque o navegador ainda manda um clique, que passaria dois slides.
    if (!apresentando || Date.now() - toqueEm < 600 || foraDoPalco(evento)) return
    pelaMetade(evento.clientX, evento.clientY)
  })
}

/** Conta o tempo de cada slide e o diz à página que mostra o deck. */
export function roteiroDaLeitura(janela: JanelaDoDeck): void {
  const documento = janela.document
  const slides = [...documento.querySelectorAll('.tk-pilha .tk-sl')]
  if (!slides.length || janela.parent === janela) return
  const ms = slides.map(() => 0)
  const visiveis = new Set<number>()
  let ativoEm = Date.now()
  let contadoEm = Date.now()

  const marcarAtividade = () => {
    ativoEm = Date.now()
  }
  for (const gesto of ['scroll', 'wheel', 'touchstart', 'pointerdown', 'keydown', 'mousemove'])
    janela.addEventListener(gesto, marcarAtividade, { passive: true })

  if ('IntersectionObserver' in janela) {
    const observador = new janela.IntersectionObserver(
      mudancas => {
        for (const { target, intersectionRatio } of mudancas) {
          const indice = slides.indexOf(target)
          const altura = target.getBoundingClientRect().height
          // Uma folha em pé, mais alta que a tela, nunca se vê pela metade: basta que ocupe metade da janela.
          const lendo = intersectionRatio >= 0.5 || intersectionRatio * altura >= janela.innerHeight / 2
          if (lendo) visiveis.add(indice)
          else visiveis.delete(indice)
        }
      },
      { threshold: Array.from({ length: 21 }, (_, i) => i / 20) },
    )
    for (const slide of slides) observador.observe(slide)
  }

  const contar = () => {
    const agora = Date.now()
    const passou = Math.min(5000, agora - contadoEm)
    contadoEm = agora
    if (documento.visibilityState !== 'visible' || agora - ativoEm > 60_000) return
    const noPalco = janela.__slideAtual
    const lidos = typeof noPalco === 'number' ? [noPalco] : [...visiveis]
    for (const indice of lidos) ms[indice]! += passou / lidos.length
  }
  const relatar = (fim: boolean) => {
    contar()
    janela.parent.postMessage({ tkLeitura: { ms: ms.map(Math.round), fim } }, '*')
  }
  janela.setInterval(contar, 1000)
  janela.setInterval(() => relatar(false), 15_000)
  documento.addEventListener('visibilitychange', () => {
    if (documento.visibilityState === 'hidden') relatar(true)
  })
  janela.addEventListener('pagehide', () => relatar(true))
}
