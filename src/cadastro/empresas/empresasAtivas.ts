import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { type ComPassado, naData } from '@/data/passado/passado'
import type { Empresa } from '../tipos'

type ComSituacao = Pick<Empresa, 'ativo'> & ComPassado

/** As que se oferecem para o que começa agora. */
export const empresasAtivas = <E extends ComSituacao>(empresas: readonly E[]): E[] =>
  empresas.filter(({ ativo }) => ativo !== false)

/** As que existiam no mês, ainda que só em parte dele: cada uma tem a sua folha e as suas declarações. */
export const empresasDoMes = <E extends ComSituacao>(empresas: readonly E[], mes: Mes): E[] =>
  empresas.filter(empresa => [`${mes}-01`, ultimoDiaDoMes(mes)].some(dia => naData(empresa, dia).ativo !== false))
