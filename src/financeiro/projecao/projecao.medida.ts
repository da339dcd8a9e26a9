/*
 * Measures how the payroll estimate for a 30-day cash window grows with the size of the company,
 * feeding estimarMeses from the large sample collection.
 */
import { DIA_DAS_MEDIDAS as de, medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import type { Medir } from '@ferramentas/medidas/medida'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { fonteDaBase } from '@/data/base/fonte'
import { somarDias } from '@/data/calendario/dias'
import { PADRAO_DOS_COMPROMISSOS as dias } from '@/data/calendario/vencimentos'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { estimarMeses } from './folha/estimarMeses'
import type { RegistrosDoPessoal } from './folha/quadroDePessoal'

export const medir: Medir = async () => [
  await medirCrescimento('estimar a folha de 30 dias de caixa', acervo => {
    // The stored 'dp' settings override the defaults field by field; if there are none, the
    // defaults stand alone. Of the preview entries, just the recurring ones go in.
    const registros: RegistrosDoPessoal = {
      config: { ...PARAMETROS_DO_DP_PADRAO, ...acervo('config').find(({ id }) => id === 'dp') },
      empresas: acervo('empresas'),
      funcionarios: acervo('funcionarios'),
      ferias: acervo('ferias'),
      escalas: acervo('escalas'),
      zeradas: acervo('escalas_zeradas'),
      postos: acervo('postos'),
      riscos: acervo('postos_risco'),
      lancamentos: acervo<LancamentoDaPrevia>('lancamentos_previa').filter(({ recorrente }) => recorrente),
    }
    // The records are assembled before this closure exists, so calling it does not repeat that
    // work.
    return () => estimarMeses(registros, { de, ate: somarDias(de, 30), dias }, fonteDaBase())
  }),
]
