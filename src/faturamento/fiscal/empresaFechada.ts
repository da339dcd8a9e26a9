import type { Empresa } from '@/cadastro/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'

/**
 * Quem fecha uma empresa do grupo pode esquecer-se de um contrato, que continuaria a sair em nome dela. Do mês em que ela fechou, só
 * quem emite sabe se foi ela que trabalhou até ao fim.
 */
export const avisoDaEmpresaFechada = (empresa: Empresa | null, competencia: Mes): string | null =>
  empresa && naData(empresa, ultimoDiaDoMes(competencia)).ativo === false
    ? `${empresa.nome} já estava desativada neste mês — diga no contrato que empresa o executa agora`
    : null
