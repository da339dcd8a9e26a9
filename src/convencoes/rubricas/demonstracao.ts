import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { somarMeses } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { DadosDaRubrica, RubricaDaEmpresa } from './rubricaDaEmpresa'
import type { RubricaLancavel } from './rubricasLancaveis'

const SALARIAL = { codIncCP: '11', codIncIRRF: '11', codIncFGTS: '11' }
const SO_NO_IR = { codIncCP: '00', codIncIRRF: '11', codIncFGTS: '00' }
const NAO_INCIDE = { codIncCP: '00', codIncIRRF: '9', codIncFGTS: '00' }

const RUBRICAS: [Omit<DadosDaRubrica, 'ideTabRubr'> & { dscRubr: string }, Partial<RubricaLancavel>][] = [
  [
    { codRubr: '150', dscRubr: 'Gratificação de líder', natRubr: '1211', tpRubr: '1', ...SALARIAL },
    {
      modo: 'percentual',
      percentualPadrao: 15,
      recorrentePorPadrao: true,
      motivosPadrao: ['Líder de equipe no posto'],
    },
  ],
  [
    { codRubr: '210', dscRubr: 'Prêmio de assiduidade', natRubr: '2501', tpRubr: '1', ...SO_NO_IR },
    { modo: 'informado', valorPadraoCentavos: 12_000, motivosPadrao: ['Mês sem falta nem atraso'] },
  ],
  [
    { codRubr: '320', dscRubr: 'Auxílio celular', natRubr: '1629', tpRubr: '1', ...NAO_INCIDE },
    { modo: 'fixo', valorPadraoCentavos: 4_500, recorrentePorPadrao: true },
  ],
  [
    { codRubr: '397', dscRubr: 'Atrasos', natRubr: '9207', tpRubr: '2', ...SALARIAL },
    { modo: 'horas', motivosPadrao: ['Atrasos somados no mês'] },
  ],
]

/** Não se lançam: emprestam o código às verbas que a folha calcula. */
const LIGADAS: Omit<DadosDaRubrica, 'ideTabRubr'>[] = [
  { codRubr: '001', dscRubr: 'Salário', natRubr: '1000', tpRubr: '1', verba: 'salarioBase', ...SALARIAL },
  { codRubr: '050', dscRubr: 'Horas extras', natRubr: '1003', tpRubr: '1', verba: 'horaExtra', ...SALARIAL },
  { codRubr: '390', dscRubr: 'Faltas', natRubr: '9207', tpRubr: '2', verba: 'descontoFaltas', ...SALARIAL },
]

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje) {
    const desde = somarMeses(hoje, -24)
    const [empresaId, ideTabRubr] = [SERVICOS, 'PROPRIA']
    const rubricasLancaveis = RUBRICAS.map(
      ([{ codRubr, dscRubr }, calculo]): RubricaLancavel => ({
        ...{ empresaId, codRubr, ideTabRubr, nome: dscRubr, ...calculo },
        ...{ ligadaEm: `${desde}T13:00:00.000Z`, ligadaPor: 'Departamento Pessoal' },
      }),
    )
    return [
      documento('config', { id: 'dp', rubricasLancaveis }),
      ...[...RUBRICAS.map(([dados]) => dados), ...LIGADAS].map(dados =>
        documento<RubricaDaEmpresa>('esocial_tabelas', {
          ...{ id: `rubrica-${dados.codRubr}`, tipo: 'rubrica', codigo: dados.codRubr, empresaId },
          ...{ iniValid: desde.slice(0, 7), fimValid: null, dados: { ...dados, ideTabRubr } },
        }),
      ),
    ]
  },
}
