import type { Empresa } from '@/cadastro/tipos'

/** Os eventos que saem da ficha da empresa. */
export const TABELAS_DA_EMPRESA: readonly string[] = ['S-1000', 'S-1005', 'S-1020']

/** Não se adivinha: uma validade errada faz o governo recusar tudo o que vier antes dela. */
export const inicioDaValidade = ({ esocial }: Pick<Empresa, 'esocial'>): string | null =>
  esocial?.iniValid || esocial?.jaNoGoverno?.desde || null
