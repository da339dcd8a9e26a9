import { empresasDoMes } from '@/cadastro/empresas/empresasAtivas'
import type { Empresa } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'

/** Quem fecha uma empresa do grupo pode esquecer-se de um contrato, que continuaria a sair em nome dela. */
export const avisoDaEmpresaFechada = (empresa: Empresa | null, competencia: Mes): string | null =>
  empresa && !empresasDoMes([empresa], competencia).length
    ? `${empresa.nome} já estava desativada neste mês — diga no contrato que empresa o executa agora`
    : null
