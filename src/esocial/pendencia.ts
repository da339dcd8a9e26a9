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
