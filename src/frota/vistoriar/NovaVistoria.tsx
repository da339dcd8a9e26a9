import type { FinalidadeDoUso, TipoDeVistoria } from '../tipos'

export interface VistoriaRegistrada {
  km: number | null
  fotoPainel: string | null
  em: string
}

export interface PropsDaNovaVistoria {
  veiculoInicial?: string
  tipoInicial?: TipoDeVistoria
  finalidadeInicial?: FinalidadeDoUso | null
  conhecidas?: readonly never[]
  onFechar: () => void
  /** Chamada também quando a vistoria ficou no aparelho, à espera de sinal. */
  onRegistrada: (vistoriaId: string, leitura: VistoriaRegistrada) => void
}

/** A vistoria que o motorista faz no telefone. Toma a tela inteira de quem a abre. */
export function NovaVistoria(_props: PropsDaNovaVistoria) {
  return null
}
