import type { Dia } from '@/data/calendario/dias'
import { diferencasNosDatados } from '@/folha/contrato/coerencia'
import { type AutorDaMudanca, registrarMudancaDeContrato } from '@/folha/contrato/registrarMudanca'
import type { Funcionario } from '../tipos'

interface QuemMuda {
  motivo: string
  autor: AutorDaMudanca
  hoje: Dia
}

/** O salário ou o cargo que já têm histórico datado mudam a partir de hoje: é por ele que a folha paga. */
export function comAMudancaDatada(
  ficha: Funcionario,
  mudancas: Partial<Funcionario>,
  { motivo, autor, hoje }: QuemMuda,
): Partial<Funcionario> {
  const novo = { salarioCentavos: mudancas.salarioCentavos, cargo: mudancas.cargo }
  if (!diferencasNosDatados(ficha, novo).length) return mudancas
  const pedido = { motivo: 'outro', motivoTexto: motivo, aPartirDe: hoje, novo }
  const registrada = registrarMudancaDeContrato(ficha, pedido, autor, hoje)
  if (!registrada.ok) throw new Error(registrada.erro)
  return { ...mudancas, vigenciasContratuais: registrada.lista }
}
