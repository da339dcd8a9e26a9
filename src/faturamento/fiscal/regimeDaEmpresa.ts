import type { Empresa } from '@/cadastro/tipos'

export const regimeDaEmpresa = (empresa: Empresa | null): { id: string } | null =>
  empresa?.regimeTributario ? { id: empresa.regimeTributario } : null
