import { ehImagemEmDados } from '@/data/papel/html'

/**
 * O logo e a assinatura de uma empresa saem em todos os crachás dela, e vêm escritos por inteiro no cadastro: no papel
 * ficam uma vez só, numa regra de estilo. O que tem endereço o navegador já busca uma vez.
 */
export class ImagensDoPapel {
  readonly #classes = new Map<string, string>()

  classeDe(endereco: string): string | null {
    if (!ehImagemEmDados(endereco)) return null
    const classe = this.#classes.get(endereco) ?? `im${this.#classes.size}`
    this.#classes.set(endereco, classe)
    return classe
  }

  regras(): string {
    return [...this.#classes]
      .map(([endereco, classe]) => `.cracha .${classe}{background-image:url("${endereco}")}`)
      .join('\n')
  }
}
