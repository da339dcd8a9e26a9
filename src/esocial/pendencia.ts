/** O que falta para um evento: "impede" segura o envio, "atencao" só avisa. */
export interface PendenciaDoEsocial {
  chave: string
  oQueFalta: string
  gravidade: 'impede' | 'atencao'
  onde?: { tela: string; campo?: string }
  funcionarioId?: string
  empresaId?: string
}
