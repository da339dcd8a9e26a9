/*
 * Bridges the one-off order screen and the order rules. For each chosen benefit it separates the
 * people who cannot be included, calculates purchases for the rest, and hands proposals,
 * entitlement and exclusion reasons to montarPlanoDoAvulso together with the existing orders. The
 * resulting items are then worded one by one for display.
 */
import type { Funcionario } from '@/cadastro/tipos'
import type { Periodo } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Beneficio } from '../../compraDeBeneficio'
import { direitoPelasLinhasDoMes } from '../../pedidos/ajusteAoDireito'
import { comprasDoMes } from '../../pedidos/compraDaPessoa'
import { ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import { motivoForaDoAvulso } from '../../pedidos/pedidoAvulso'
import { type BeneficioDoAvulso, type ItemDoPlanoDoAvulso, montarPlanoDoAvulso } from '../../pedidos/planoDoAvulso'
import type { PedidoBeneficio } from '../../pedidos/tipos'
import { type MesEmCompra, proporNoMes } from '../propostas'

interface AvulsoPedido {
  pessoas: readonly Funcionario[]
  beneficios: readonly Beneficio[]
  periodo: Periodo
}

export function planejarAvulso(
  { pessoas, beneficios, periodo }: AvulsoPedido,
  mes: MesEmCompra,
  pedidos: readonly PedidoBeneficio[],
) {
  const { base, competencia } = mes
  const porBeneficio = beneficios.map((beneficio): BeneficioDoAvulso => {
    // Keyed by person id, with the reason as value. People in this map are left out of both
    // calculations below, yet the plan still receives them in pessoas and can show why.
    const foraAntes = new Map<string, string>()
    for (const pessoa of pessoas) {
      const motivo = motivoForaDoAvulso(pessoa, competencia, beneficio, periodo)
      if (motivo) foraAntes.set(pessoa.id, motivo)
    }
    const ids = pessoas.map(({ id }) => id).filter(id => !foraAntes.has(id))
    const compras = comprasDoMes(base, competencia, beneficio, { ids, periodo })
    // The same ids are calculated twice: with periodo for what this order would load, and without
    // it for the whole month, from which the entitlement is taken. In foraPorque a null means no
    // reason was found, and a missing card counts when no other reason exists.
    return {
      beneficio,
      foraAntes,
      propostas: proporNoMes(compras, beneficio, mes),
      direitoDe: direitoPelasLinhasDoMes(
        proporNoMes(comprasDoMes(base, competencia, beneficio, { ids }), beneficio, mes),
      ),
      foraPorque: new Map(
        compras.map(({ func, foraPorque, semCartao }) => [func.id, foraPorque ?? semCartao?.motivo ?? null]),
      ),
    }
  })
  return montarPlanoDoAvulso({ porBeneficio, pedidos, pessoas })
}

export function linhaDoPlano({ beneficio, situacao, dias, carregarCentavos, texto }: ItemDoPlanoDoAvulso): string {
  const compra = `${dias} ${beneficio === 'VT' ? 'dia(s)' : 'vale(s)'} · ${formatarCentavos(carregarCentavos)}`
  // All four phrases are built before situacao picks one, so a new situacao needs its own key
  // here.
  const frases = {
    pendente: `${compra} — escolha a fornecedora (acima) para entrar`,
    entra: texto ? `${compra} — ${texto}` : compra,
    'ja-comprado': texto,
    fora: `fora — ${texto}`,
  }
  return `${ROTULOS_DOS_BENEFICIOS[beneficio]}: ${frases[situacao]}`
}
