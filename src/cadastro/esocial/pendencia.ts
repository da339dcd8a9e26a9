export interface LocalDaCorrecao {
  tela: string
  id?: string | null
  campo?: string | null
}

/** O que falta para um evento: "impede" segura o envio, "atencao" só avisa. */
export interface PendenciaDoEvento {
  chave: string
  oQueFalta: string
  gravidade: 'impede' | 'atencao'
  onde?: LocalDaCorrecao
  funcionarioId?: string | null
  empresaId?: string | null
}

export class ColetorDePendencias {
  readonly lista: PendenciaDoEvento[] = []
  constructor(private readonly base: Pick<PendenciaDoEvento, 'funcionarioId' | 'empresaId'> = {}) {}

  impede(chave: string, oQueFalta: string, onde: LocalDaCorrecao): void {
    this.anotar({ chave, oQueFalta, onde, gravidade: 'impede' })
  }

  atencao(chave: string, oQueFalta: string, onde: LocalDaCorrecao): void {
    this.anotar({ chave, oQueFalta, onde, gravidade: 'atencao' })
  }

  get impedido(): boolean {
    return this.lista.some(({ gravidade }) => gravidade === 'impede')
  }

  private anotar(pendencia: PendenciaDoEvento): void {
    const { funcionarioId = null, empresaId = null } = this.base
    this.lista.push({ ...pendencia, funcionarioId, empresaId })
  }
}

/** O que impede primeiro, e cada frase uma vez só. */
export function pendenciasEmOrdem(pendencias: readonly PendenciaDoEvento[]): PendenciaDoEvento[] {
  const unicas = [...new Map(pendencias.map(pendencia => [pendencia.oQueFalta, pendencia])).values()]
  return unicas.sort((a, b) => Number(b.gravidade === 'impede') - Number(a.gravidade === 'impede'))
}

/** O servidor entendeu o pedido e disse não. Lançada numa ação, desfaz a transação e chega igual à página. */
export class RecusaDoEsocial extends Error {
  override name = 'RecusaDoEsocial'
  constructor(
    motivo: string,
    readonly pendencias: PendenciaDoEvento[] = [],
  ) {
    super(motivo)
  }
}

export function fraseDaRecusa({ message, pendencias }: RecusaDoEsocial): string {
  const faltas = pendencias.filter(({ gravidade }) => gravidade === 'impede').map(({ oQueFalta }) => oQueFalta)
  return [...new Set([message, ...faltas.slice(0, 3)])].join(' ')
}
