import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Empresa } from '@/cadastro/tipos'
import { type RubricaDaEmpresa, soRubricas } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import { linhasDoPadrao } from './linhasDoPadrao'

/** A empresa que envia já tem no governo as rubricas do padrão, para as verbas que ainda não ligou às suas. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['convencoes/rubricas'],
  gerar(hoje, acervo) {
    const empresa = acervo<Empresa>('empresas').find(({ id }) => id === SERVICOS)!
    const linhas = soRubricas(acervo<RubricaDaEmpresa>(COLECOES_DO_ESOCIAL.tabelas)).filter(
      ({ empresaId }) => empresaId === SERVICOS,
    )
    const { iniValid } = linhas[0]!
    return linhasDoPadrao({ ...empresa, esocial: { iniValid } }, linhas, hoje.slice(0, 7)).map(({ dados, ...linha }) =>
      documento<RubricaDaEmpresa>(COLECOES_DO_ESOCIAL.tabelas, {
        id: `rubrica-${SERVICOS}-${dados.codRubr}`,
        tipo: 'rubrica',
        empresaId: SERVICOS,
        codigo: dados.codRubr,
        ...linha,
        dados: { ...dados, verba: null },
        conferidaEm: `${iniValid}-10T13:00:00.000Z`,
        noGoverno: 'aceita',
      }),
    )
  },
}
