import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { PLANILHAS_DE_CUSTO, type PlanilhaDeCusto } from './tipos'

/** Um posto em cada três fica sem planilha. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['escalas', 'escalas/lotar'],
  gerar: (_, acervo) =>
    acervo<Posto>('postos').flatMap(({ id, nome, clienteId, contratoId, previstos = [] }, i) => {
      const empresaId = acervo<Contrato>('contratos').find(contrato => contrato.id === contratoId)?.empresaId
      if (i % 3 === 2 || !empresaId || !previstos.length) return []
      const dias = previstos[0]!.escala === '12x36' ? 15 : 22
      return documento<PlanilhaDeCusto>(PLANILHAS_DE_CUSTO, {
        id: `planilha-${id}`,
        titulo: nome,
        status: 'Aprovada',
        empresaId,
        clienteId,
        postoId: id,
        funcoes: previstos.map(({ funcao, quantidade }) => ({ funcao, quantidade })),
        insumos: [
          { nome: 'Vale-transporte', por: 'pessoa', valorDiaCentavos: 1_400, dias },
          { nome: 'Vale-refeição', por: 'pessoa', valorDiaCentavos: 3_650, dias },
        ],
      })
    }),
}
