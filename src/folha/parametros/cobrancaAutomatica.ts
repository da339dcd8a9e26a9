export type CanalDaRegua = 'email' | 'whatsapp'

export interface EtapaDaRegua {
  /** Contados do vencimento: negativos antes dele. */
  dias: number
  tom: 'lembrete' | 'vencimento' | 'atraso' | 'urgente'
  ativo: boolean
  canais: CanalDaRegua[]
}

export interface PerfilDaRegua {
  id: string
  nome: string
  etapas: EtapaDaRegua[]
}

/** A chave `cobrancaAutomatica` do documento `config/dp`. */
export interface CobrancaAutomatica {
  ativo: boolean
  etapas: EtapaDaRegua[]
  perfis: PerfilDaRegua[]
  whatsappModelo: { nome: string; idioma: 'pt_BR' }
}
