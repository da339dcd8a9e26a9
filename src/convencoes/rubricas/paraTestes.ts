import type { DadosDaRubrica, RubricaDaEmpresa } from './rubricaDaEmpresa'

/** Uma hora extra salarial, importada e aceita pelo governo. */
export const rubricaDeTeste = (
  codigo: string,
  dscRubr: string,
  dados: Partial<DadosDaRubrica> = {},
  resto: Partial<RubricaDaEmpresa> = {},
): RubricaDaEmpresa => ({
  id: codigo,
  tipo: 'rubrica',
  empresaId: 'norte',
  codigo,
  iniValid: '2024-01',
  fimValid: null,
  origemDaLinha: { tipo: 'planilha' },
  noGoverno: 'aceita',
  ...resto,
  dados: {
    codRubr: codigo,
    ideTabRubr: 'T',
    dscRubr,
    natRubr: '1003',
    tpRubr: '1',
    codIncCP: '11',
    codIncIRRF: '11',
    codIncFGTS: '11',
    ...dados,
  },
})
