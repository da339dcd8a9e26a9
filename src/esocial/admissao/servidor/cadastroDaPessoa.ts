/*
 * Gathers what a person's contract needs from outside the ficha, as of a given day: the company,
 * the cargos, the postings and, with the régua switched on, the sindicato it points to.
 * rascunhoDaAdmissao uses it to build the S-2200 draft for the day of arrival.
 */
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Instrumento, Sindicato } from '@/convencoes/instrumentos'
import { chaveLigada } from '@/convencoes/regua/chaves'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import type { Rascunho } from '../../eventos/servidor/tipoDeEvento'
import { type CadastroDoContrato, diaDaChegada, fichaRegistradaEm } from '../contrato'
import { type EntradaDaAdmissao, entradaDaAdmissao } from '../entradaDaAdmissao'
import { rascunhoDaPessoa } from '../rascunhoDaPessoa'
import { postoNoDiaDoEvento, sindicatoPelaRegua } from '../sindicatoPelaRegua'

/** Quem passou da matriz à filial trabalhava na matriz até à véspera. */
async function estabelecimentoNoDia(mesa: MesaDoEsocial, ficha: Funcionario, deHoje: Empresa, dia: Dia) {
  const id = empresaNoDia(ficha, dia) ?? deHoje.id
  // The company of that day is used only if it belongs to the same employer as today's; otherwise
  // today's stays.
  return id !== deHoje.id && (await mesa.doEmpregador(deHoje.id)).includes(id) ? mesa.empresa(id) : deHoje
}

/** O que o contrato de uma pessoa lê fora da ficha. */
export async function cadastroDaPessoa(
  mesa: MesaDoEsocial,
  ficha: Funcionario,
  deHoje: Empresa,
  dia: Dia,
): Promise<CadastroDoContrato> {
  const empresa = await estabelecimentoNoDia(mesa, ficha, deHoje, dia)
  // What is stored wins over the defaults, key by key at the top level.
  const config: ParametrosDoDp = { ...PARAMETROS_DO_DP_PADRAO, ...(await mesa.ler<ParametrosDoDp>('config', 'dp')) }
  const lotacoes = await mesa.buscar<Lotacao>('escalas', ['funcionarioId', '==', ficha.id])
  const cadastro = { empresa, cargos: config.cargos, lotacoes }
  // The switch is read for the current month, such as 2026-05, even when `dia` is older. When off,
  // sindicatoPelaRegua is absent from the result.
  if (!chaveLigada(config, hoje().slice(0, 7))) return cadastro
  // Sindicatos and instrumentos do not depend on the person, so one key serves for everybody on
  // this mesa.
  const regua = await mesa.lembrar('régua sindical', async () => ({
    sindicatos: await mesa.buscar<Sindicato>('sindicatos'),
    instrumentos: await mesa.buscar<Instrumento>('instrumentos'),
  }))
  const postoId = postoNoDiaDoEvento(ficha, lotacoes, dia)
  const posto = (postoId && (await mesa.ler<Posto>('postos', postoId))) || null
  // The régua must see the ficha as it stood on `dia`, with the company found above, not today's.
  const pessoa = { ...fichaRegistradaEm(ficha, dia), empresaId: empresa.id }
  return { ...cadastro, sindicatoPelaRegua: sindicatoPelaRegua({ config, regua, pessoa, posto }, dia) }
}

export async function rascunhoDaAdmissao(
  mesa: MesaDoEsocial,
  ficha: Funcionario,
  empresa: Empresa,
): Promise<Rascunho<EntradaDaAdmissao>> {
  const dia = diaDaChegada(ficha) ?? hoje()
  return rascunhoDaPessoa(ficha, entradaDaAdmissao(ficha, await cadastroDaPessoa(mesa, ficha, empresa, dia)), dia)
}
