/*
 * Builds the example limits of the demonstration as one document in financeiro_config. Each entry
 * of campos gets an id and the name of its target, then goes through registroDoLimite. The posto
 * and the targets must already be in the acervo: a missing one throws instead of being skipped.
 */
import { somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Posto } from '@/escalas/tipos'
import { naManhaDe, QUEM_FATURA } from '@/faturamento/demonstracao/historia'
import { POSTO_DA_AVARIA } from '../pagar/demonstracao/casos'
import { centroDeExemplo } from '../plano/demonstracao'
import { registroDoLimite } from './registroDoLimite'
import { type CamposDoLimite, COLECAO_DO_ESCOPO, type DocumentoDosLimites } from './tipos'

/**
 * Amounts are in cents, so 1_200_00 is 1.200,00. resto comes last and may override any field.
 */
const doSetor = (centro: string, valorCentavos: number, resto?: Partial<CamposDoLimite>): CamposDoLimite => ({
  escopo: 'setor',
  alvoId: centroDeExemplo(centro),
  tipo: 'valor',
  valorCentavos,
  ...resto,
})

const doCliente = (alvoId: string, percentual: number): CamposDoLimite => ({
  escopo: 'cliente',
  alvoId,
  tipo: 'percentual-da-receita',
  percentual,
})

/** O único que pede aprovação tem folga: não segura nada. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['financeiro/pagar'],
  gerar(hoje, acervo) {
    const postos = mapaPorId(acervo<Posto>('postos'))
    const campos: CamposDoLimite[] = [
      doCliente(postos.get(POSTO_DA_AVARIA)!.clienteId!, 90),
      doSetor('monitoramento', 1_200_00),
      doSetor('tecnologia', 5_000_00, { observacao: 'Subiu quando se trocaram os computadores da central.' }),
      doSetor('diretoria', 19_000_00, { anual: { tipo: 'valor', valorCentavos: 230_000_00 } }),
      doSetor('comercial', 50_000_00, { modo: 'aprovar' }),
      doSetor('frota', 6_000_00, { categoriaId: 'des-veiculos', ativo: false }),
    ]
    // The limits are dated 60 days before the day of the demonstration.
    const autoria = { em: new Date(naManhaDe(somarDias(hoje, -60))).toISOString(), por: QUEM_FATURA.nome }
    // Ids follow the position, from lim-exemplo-1 on, so reordering campos changes them.
    const limites = campos.map((um, i) => {
      // The scope decides which collection the target is looked up in.
      const alvo = acervo<{ id: string; nome: string }>(COLECAO_DO_ESCOPO[um.escopo]).find(({ id }) => id === um.alvoId)
      return registroDoLimite({ ...um, id: `lim-exemplo-${i + 1}`, alvoNome: alvo!.nome }, autoria)
    })
    return [documento<DocumentoDosLimites>('financeiro_config', { id: 'limites', limites })]
  },
}
