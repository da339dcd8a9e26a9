import type { Empresa } from '@/cadastro/tipos'
import { soDigitos } from '@/data/texto/basico'

export const cnaeDaEmpresa = ({ cnaePreponderante, fiscal }: Pick<Empresa, 'cnaePreponderante' | 'fiscal'>): string =>
  soDigitos(cnaePreponderante || fiscal?.cnae)

/** Não se adivinha: uma validade errada faz o governo recusar tudo o que vier antes dela. */
export const inicioDaValidade = ({ esocial }: Pick<Empresa, 'esocial'>): string | null =>
  esocial?.iniValid || esocial?.jaNoGoverno?.desde || null
