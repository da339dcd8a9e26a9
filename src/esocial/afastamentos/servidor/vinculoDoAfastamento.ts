/*
 * Finds the ficha as it stood in the contract of an absence's first day, re-reading the person's
 * records when the origin points to one.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { ehDiaIso } from '@/data/calendario/dias'
import { fichaNoVinculoDe } from '../../admissao/contrato'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import type { OrigemDoEvento } from '../../tipos'
import { afastamentoDoRegistro } from '../afastamentosDaPessoa'
import { CAMPO_DA_ORIGEM } from '../rascunhoDoAfastamento'
import { registrosDaPessoa } from './registrosDaPessoa'

async function primeiroDia(mesa: MesaDoEsocial, ficha: Funcionario, origem: OrigemDoEvento) {
  const { tipo, inicio } = origem
  // Other origins have no record to look up, so their own inicio is the day.
  if (tipo !== 'ausencia' && tipo !== 'ferias' && tipo !== 'escala_zerada') return inicio
  const registros = await registrosDaPessoa(mesa, ficha, ficha.empresaId ?? '')
  const { entrada } = afastamentoDoRegistro(tipo, String(origem[CAMPO_DA_ORIGEM[tipo]] ?? ''), registros)
  // A record that no longer yields an absence leaves this undefined.
  return entrada?.inicio.dtIniAfast
}

/** O afastamento é da empresa e do contrato do seu primeiro dia, ainda que o atestado chegue depois deles. */
export async function fichaDoAfastamento(mesa: MesaDoEsocial, ficha: Funcionario, origem?: OrigemDoEvento | null) {
  const dia = origem && (await primeiroDia(mesa, ficha, origem))
  // Without a valid day, the ficha goes back as it came.
  return ehDiaIso(dia) ? fichaNoVinculoDe(ficha, dia) : ficha
}
