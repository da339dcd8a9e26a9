import { somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Posto } from '@/escalas/tipos'
import { naManhaDe, QUEM_FATURA } from '@/faturamento/demonstracao/historia'
import type { Contrato } from '@/faturamento/tipos'
import { centroDeExemplo } from '../plano/demonstracao'
import { POSTO_NO_PREJUIZO } from '../recorrentes/demonstracao'
import { registroDoLimite } from './registroDoLimite'
import { type CamposDoLimite, COLECAO_DO_ESCOPO, type DocumentoDosLimites } from './tipos'

const doSetor = (centro: string, valorCentavos: number, resto?: Partial<CamposDoLimite>): CamposDoLimite => ({
  ...{ escopo: 'setor', alvoId: centroDeExemplo(centro), tipo: 'valor', valorCentavos },
  ...resto,
})

const doCliente = (alvoId: string, percentual: number): CamposDoLimite => ({
  ...{ escopo: 'cliente', alvoId },
  ...{ tipo: 'percentual-da-receita', percentual },
})

/** Apoiam-se nas contas fixas, que todo mês tem desde o dia 1º. O único que pede aprovação tem folga: não segura nada. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['financeiro/pagar'],
  gerar(hoje, acervo) {
    const comContrato = new Set(acervo<Contrato>('contratos').map(({ clienteId }) => clienteId))
    const semContrato = acervo('clientes').find(({ id }) => !comContrato.has(id))
    const noPrejuizo = mapaPorId(acervo<Posto>('postos')).get(POSTO_NO_PREJUIZO)!
    const campos: CamposDoLimite[] = [
      doCliente(noPrejuizo.clienteId!, 85),
      ...(semContrato ? [doCliente(semContrato.id, 80)] : []),
      doSetor('tecnologia', 3_500_00, { observacao: 'Renegociar o suporte de informática.' }),
      doSetor('diretoria', 19_000_00, { anual: { tipo: 'valor', valorCentavos: 230_000_00 } }),
      doSetor('administrativo', 45_000_00, { alertaPct: 25 }),
      doSetor('comercial', 50_000_00, { modo: 'aprovar' }),
      doSetor('frota', 6_000_00, { categoriaId: 'des-veiculos', ativo: false }),
    ]
    const autoria = { em: new Date(naManhaDe(somarDias(hoje, -60))).toISOString(), por: QUEM_FATURA.nome }
    const limites = campos.map((um, i) => {
      const alvo = acervo<{ id: string; nome: string }>(COLECAO_DO_ESCOPO[um.escopo]).find(({ id }) => id === um.alvoId)
      return registroDoLimite({ ...um, id: `lim-exemplo-${i + 1}`, alvoNome: alvo!.nome }, autoria)
    })
    return [documento<DocumentoDosLimites>('financeiro_config', { id: 'limites', limites })]
  },
}
