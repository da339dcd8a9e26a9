/** Para onde o provedor do certificado devolve a pessoa; é este o endereço que se cadastra nele. */
export const ENDERECO_DA_VOLTA = '/certificado-em-nuvem'

/** O que a aba guarda antes de sair para o provedor. */
export interface VoltaDaNuvem {
  orgId: string
  token: string
  sessao: string
  /** Quando saiu, em milissegundos. */
  em: number
}

const CHAVE = 'assinatura-volta-da-nuvem'

/** Falso quando o navegador não deixa guardar: sem isto, a pessoa não teria como voltar. */
export function guardarVolta(volta: VoltaDaNuvem): boolean {
  try {
    sessionStorage.setItem(CHAVE, JSON.stringify(volta))
    return true
  } catch {
    return false
  }
}

/** Serve uma vez só. */
export function tirarVolta(): VoltaDaNuvem | null {
  try {
    const texto = sessionStorage.getItem(CHAVE)
    try {
      sessionStorage.removeItem(CHAVE)
    } catch {}
    const volta = JSON.parse(texto ?? 'null') as Partial<VoltaDaNuvem> | null
    return volta?.orgId && volta.token && volta.sessao ? (volta as VoltaDaNuvem) : null
  } catch {
    return null
  }
}
