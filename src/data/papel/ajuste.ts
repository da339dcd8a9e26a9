/*
 * O código de `marcarFolhasCurtas`, `ajustarTextos` e `apertarTabelas` também vai escrito dentro do papel: nenhuma delas pode usar
 * nada de fora dela.
 */

/** Marca as folhas que cabem numa página: só nelas as assinaturas descem até o pé. */
export function marcarFolhasCurtas(documento: Document): void {
  for (const quadro of documento.querySelectorAll<HTMLElement>('.folha>.quadro')) {
    const folha = quadro.parentElement!
    const minima = Number.parseFloat(getComputedStyle(folha).minHeight)
    folha.classList.toggle('cabe', quadro.offsetHeight <= minima + 1)
  }
}

/**
 * Diminui cada texto das faixas até caber na caixa, no máximo até 60% do tamanho, e devolve os ids dos que ainda sobram.
 */
export function ajustarTextos(documento: ParentNode): string[] {
  const sobram: string[] = []
  const daTela = documento.querySelectorAll<HTMLElement>('.faixa .tx[data-pt]')
  for (const caixa of daTela) {
    const texto = caixa.firstElementChild as HTMLElement | null
    const nominal = Number(caixa.dataset.pt)
    if (!texto || !(nominal > 0) || !caixa.clientWidth) continue
    const umaLinha = caixa.classList.contains('uma')
    let tamanho = nominal
    caixa.style.fontSize = `${tamanho}pt`
    while (texto.scrollWidth > caixa.clientWidth + 1 || (!umaLinha && texto.scrollHeight > caixa.clientHeight + 1)) {
      if (tamanho <= nominal * 0.6) {
        sobram.push(caixa.closest<HTMLElement>('[data-el]')?.dataset.el ?? '')
        break
      }
      tamanho = Math.max(nominal * 0.6, tamanho - Math.max(0.25, nominal * 0.04))
      caixa.style.fontSize = `${tamanho}pt`
    }
  }
  for (const caixa of documento.querySelectorAll<HTMLElement>('.rodape-papel [data-el] .tx')) {
    const id = caixa.closest<HTMLElement>('[data-el]')?.dataset.el
    for (const mesma of documento.querySelectorAll<HTMLElement>('.rodape-tela [data-el] .tx'))
      if (mesma.closest<HTMLElement>('[data-el]')?.dataset.el === id) caixa.style.fontSize = mesma.style.fontSize
  }
  return sobram
}

/**
 * A letra de um aparelho é mais larga do que a de outro, e uma quantia de milhões também: as últimas colunas sairiam da folha. A
 * tabela diminui inteira, no máximo até 60%; a que nem assim cabe fica como estava.
 */
export function apertarTabelas(documento: ParentNode): void {
  for (const tabela of documento.querySelectorAll<HTMLElement>('.corpo .dados')) {
    const escrever = (letra: string) => {
      tabela.style.setProperty('--letra', letra)
      tabela.style.fontSize = letra
    }
    const sobra = () => tabela.offsetWidth > tabela.parentElement!.clientWidth + 1
    escrever('')
    const nominal = Number.parseFloat(getComputedStyle(tabela).fontSize)
    for (let tamanho = nominal; sobra() && tamanho > nominal * 0.6; escrever(`${tamanho}px`)) tamanho -= nominal * 0.02
    if (sobra()) escrever('')
  }
}

/** Espera a fonte e as fotos e acerta o papel já montado. */
export async function prepararPapel(documento: Document): Promise<void> {
  const fotos = [...documento.querySelectorAll('img')].map(foto => foto.decode().catch(() => {}))
  await Promise.all([documento.fonts?.ready, ...fotos])
  ajustarTextos(documento)
  apertarTabelas(documento)
  marcarFolhasCurtas(documento)
}
