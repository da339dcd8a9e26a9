import { ehCorDaMarca } from '@/data/ui/cor'
import { PASSOS_DA_MARCA, type PaletaDaMarca, paletaDaMarca } from './paleta'

/** A última cor aplicada neste aparelho: a próxima abertura já começa com ela, antes de alguém entrar. */
const chaveDaCorDoSistema = 'tarvo:identidade:corDoSistema'

function pintar({ padrao, variaveis }: Pick<PaletaDaMarca, 'padrao' | 'variaveis'>): void {
  const { style } = document.documentElement
  for (const [variavel, cor] of Object.entries(variaveis))
    if (padrao) style.removeProperty(variavel)
    else style.setProperty(variavel, cor)
}

export function aplicarCorDoSistema(cor: unknown): void {
  try {
    pintar(paletaDaMarca(cor))
  } catch (erro) {
    console.error('identidade visual: não consegui aplicar a cor do sistema — fica o padrão', erro)
    for (const passo of PASSOS_DA_MARCA) document.documentElement.style.removeProperty(`--marca-${passo}`)
  }
}

let corOriginalDoNavegador: string | undefined

/** A barra do navegador no celular acompanha a cor do sistema. */
export function ajustarCorDoNavegador(cor: unknown): void {
  try {
    const meta = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]')
    if (!meta) return
    corOriginalDoNavegador ??= meta.content
    const { padrao, escala } = paletaDaMarca(cor)
    meta.content = padrao ? corOriginalDoNavegador : escala[600]
  } catch (erro) {
    console.error('identidade visual: não consegui ajustar a cor da barra do navegador', erro)
  }
}

export function lembrarCorDoSistema(cor: unknown): void {
  try {
    if (ehCorDaMarca(cor)) localStorage.setItem(chaveDaCorDoSistema, cor)
    else localStorage.removeItem(chaveDaCorDoSistema)
  } catch {
    console.warn('identidade visual: aparelho sem armazenamento — a cor só entra depois do login')
  }
}

/** Antes do primeiro desenho da página, para ela não piscar na cor padrão. */
export function aplicarCorLembrada(): void {
  let cor: string | null
  try {
    cor = localStorage.getItem(chaveDaCorDoSistema)
  } catch {
    return
  }
  aplicarCorDoSistema(cor)
  ajustarCorDoNavegador(cor)
}
