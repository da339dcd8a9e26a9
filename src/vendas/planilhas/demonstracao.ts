/*
 * Generates the demonstration cost sheets from the posts, contracts, clients and job table that
 * other parts have already produced, hence `depoisDe`. Each sheet starts from the same defaults as
 * a new one and stores a total worked out by `calcularPlanilha`.
 */
import { COM_PERICULOSIDADE } from '@/cadastro/demonstracao/empresas'
import type { Cargo, Cliente } from '@/cadastro/tipos'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { PERICULOSIDADE_MINIMA_PCT } from '@/folha/adicionais/adicionaisDeRisco'
import { diasPorMes } from '../precos/diasDaEscala'
import { calcularPlanilha, novaPlanilhaDeCusto } from './planilhaCusto'
import { PLANILHAS_DE_CUSTO, type PlanilhaDeCusto } from './tipos'

/**
 * In cents, and used when the job is not in the table or has a salary of 0.
 */
const SALARIO_SEM_TABELA = 190_000
const ADICIONAL_NOTURNO = 28_000
/**
 * The keys must match the ids of the items in `novaPlanilhaDeCusto`; a key without a match would
 * leave that benefit at its default daily value of 0. The employee's share is kept from the
 * default item.
 */
const VALES: Readonly<Record<string, { nome: string; valorDiaCentavos: number }>> = {
  transporte: { nome: 'Vale-transporte', valorDiaCentavos: 1_400 },
  refeicao: { nome: 'Vale-refeição', valorDiaCentavos: 3_650 },
}

/** Um posto em cada três fica sem planilha. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas', 'escalas/lotar'],
  gerar(_, acervo) {
    const contratos = new Map(acervo<Contrato>('contratos').map(contrato => [contrato.id, contrato]))
    const clientes = new Map(acervo<Cliente>('clientes').map(({ id, nome }) => [id, nome]))
    const dp = acervo<{ id: string; cargos?: Cargo[] }>('config').find(({ id }) => id === 'dp')
    // Without a 'dp' record or its jobs the map is simply empty, and the fallback salary applies.
    const salarios = new Map(dp?.cargos?.map(({ nome, salarioBaseCentavos }) => [nome, salarioBaseCentavos]))
    return acervo<Posto>('postos').flatMap(({ id, nome, clienteId, contratoId, previstos = [] }, i) => {
      const empresaId = contratos.get(contratoId ?? '')?.empresaId
      // Positions 2, 5, 8 and so on are skipped, as are posts with no company through their
      // contract or with no planned staff. This check is also what allows `previstos[0]!` below.
      if (i % 3 === 2 || !empresaId || !previstos.length) return []
      const dias = diasPorMes(previstos[0]!.escala) ?? 22
      const padrao = novaPlanilhaDeCusto()
      // The defaults are spread first so that the fields below replace them. Of the posts kept,
      // positions 0, 9 and 18 become 'Enviada' and the others 'Aprovada'.
      const planilha: PlanilhaDeCusto = {
        ...padrao,
        id: `planilha-${id}`,
        titulo: nome,
        status: i % 9 ? 'Aprovada' : 'Enviada',
        empresaId,
        clienteId,
        clienteNome: clientes.get(clienteId) ?? '',
        postoId: id,
        funcoes: previstos.map(({ funcao, quantidade, escala, horaInicio }, lugar) => {
          // Comparing text follows the clock as long as hours have two digits: "19:00" passes and
          // "07:00" does not.
          const noturno = horaInicio >= '18:00'
          const salarioCentavos = salarios.get(funcao) || SALARIO_SEM_TABELA
          const periculosidadePct = COM_PERICULOSIDADE.has(funcao) ? PERICULOSIDADE_MINIMA_PCT : 0
          return {
            id: `funcao-${lugar + 1}`,
            funcao,
            quantidade,
            cargaHoraria: escala,
            turno: noturno ? 'noturno' : 'diurno',
            salarioCentavos,
            adicionalCentavos:
              Math.round((salarioCentavos * periculosidadePct) / 100) + (noturno ? ADICIONAL_NOTURNO : 0),
          }
        }),
        insumos: padrao.insumos!.map(insumo =>
          VALES[insumo.id!] ? { ...insumo, ...VALES[insumo.id!], dias } : insumo,
        ),
      }
      return documento(PLANILHAS_DE_CUSTO, { ...planilha, totalCentavos: calcularPlanilha(planilha).totalCentavos })
    })
  },
}
