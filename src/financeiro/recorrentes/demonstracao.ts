/*
 * Generates the contas fixas of the demonstration data, with dates relative to the hoje it
 * receives. Each row of a compact table gives the id, description, value, due day and whatever
 * departs from the usual; gerar lays those rows over common defaults and wraps them as
 * contas_fixas documents. The exported constants let other code refer to particular rows and to
 * the length of the history.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { fornecedorDeExemplo } from '@/cadastro/demonstracao/fornecedores'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mesesAtras } from '@/faturamento/demonstracao/historia'
import { centroDeExemplo } from '../plano/demonstracao'
import type { ContaFixa } from './tipos'

/**
 * How far back a modelo starts unless its row sets another vigenciaInicio.
 */
export const MESES_DE_HISTORIA = 24

/** A viatura que o contrato exigia custava mais do que sobrava dele; há três meses, o cliente dispensou-a. */
export const POSTO_NO_PREJUIZO = 'posto-10'

/** Cadastrada hoje: a rotina da madrugada ainda não a lançou. */
export const CONTA_FIXA_DE_HOJE = 'modelo-link'

/**
 * The last position holds the exceptions: any field in it replaces the default of the same name in
 * gerar.
 */
type Modelo = [id: string, descricao: string, valorCentavos: number, dia: number, resto: Partial<ContaFixa>]

/**
 * Joins the supplier's fields and the centro de custo in one object, ready to be used as the resto
 * of a row or spread into a larger one.
 */
const de = (qual: Parameters<typeof fornecedorDeExemplo>[0], centro: Parameters<typeof centroDeExemplo>[0]) => ({
  ...fornecedorDeExemplo(qual),
  centroCustoId: centroDeExemplo(centro),
})

export const parte: ParteDaDemonstracao = {
  gerar(hoje) {
    // Has no supplier, unlike the rows made with de: it sets just the category and the centro de
    // custo.
    const daDiretoria = { categoriaId: 'des-prolabore', centroCustoId: centroDeExemplo('diretoria') }
    const emprestimo = { categoriaId: 'fin-amortizacao', vigenciaInicio: mesesAtras(hoje, 9) }
    // Values are in centavos, with the last underscore marking the cents: 11_800_00 is 1180000, or
    // 11,800.00. The rows cover different cases on purpose of display: an estimated value,
    // quarterly and yearly cycles, a term already ended and a conta switched off.
    const modelos: Modelo[] = [
      ['aluguel', 'Aluguel da sede', 11_800_00, 5, de('imobiliaria', 'administrativo')],
      ['energia', 'Energia da sede', 2_340_00, 18, { ...de('energia', 'administrativo'), valorEstimado: true }],
      ['internet', 'Internet e telefonia', 1_189_90, 20, de('internet', 'tecnologia')],
      ['sistemas', 'Suporte de informática', 2_650_00, 15, { ...de('sistemas', 'tecnologia'), empresaId: SERVICOS }],
      [
        'contabilidade',
        'Honorários contábeis',
        4_900_00,
        10,
        { ...de('contabilidade', 'financeiro'), empresaId: SERVICOS },
      ],
      ['juridico', 'Assessoria trabalhista', 6_600_00, 25, { ...de('advocacia', 'pessoas'), periodicidadeMeses: 3 }],
      [
        'seguro',
        'Seguro de responsabilidade civil',
        9_480_00,
        12,
        { ...de('seguradora', 'operacional'), periodicidadeMeses: 12, vigenciaInicio: mesesAtras(hoje, 22) },
      ],
      ['prolabore', 'Pró-labore dos sócios', 18_000_00, 5, daDiretoria],
      [
        'viatura',
        'Locação da viatura do posto',
        5_400_00,
        28,
        {
          ...fornecedorDeExemplo('locadora'),
          postoId: POSTO_NO_PREJUIZO,
          empresaId: SERVICOS,
          vigenciaFim: mesesAtras(hoje, 3),
        },
      ],
      ['emprestimo', 'Parcela do capital de giro', 7_250_00, 22, { ...emprestimo, vigenciaFim: mesesAtras(hoje, -14) }],
      [
        'link',
        'Link de reserva da central',
        1_450_00,
        28,
        { ...de('internet', 'monitoramento'), vigenciaInicio: mesesAtras(hoje, 0) },
      ],
      ['deposito', 'Aluguel do depósito', 2_100_00, 5, { ...de('imobiliaria', 'operacional'), ativo: false }],
    ]
    // resto is spread last so that it wins: 'deposito' ends up with ativo false, and 'juridico'
    // with a cycle of 3 months. The prefix makes the id "modelo-link" out of 'link', which is the
    // value of CONTA_FIXA_DE_HOJE; rename one and the other must follow.
    return modelos.map(([id, descricao, valorCentavos, diaVencimento, resto]) =>
      documento<ContaFixa>('contas_fixas', {
        id: `modelo-${id}`,
        descricao,
        valorCentavos,
        diaVencimento,
        empresaId: VIGILANCIA,
        ativo: true,
        periodicidadeMeses: 1,
        vigenciaInicio: mesesAtras(hoje, MESES_DE_HISTORIA),
        vigenciaFim: '',
        ...resto,
      }),
    )
  },
}
