/*
 * Decides which events belong to the contract a person has now, and whether the government counts
 * that person as admitted. The person's events are narrowed to the employer's companies and the
 * environment, then stripped of those under the registration of an earlier, ended contract.
 * Callers about to report a change or a leave go through pessoaAdmitida, which finds the record,
 * checks the employer and reads the contract in that order, throwing RecusaDoEsocial at the first
 * check that fails.
 */
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { estaDePe } from '@/cadastro/esocial/situacoes'
import type { Funcionario } from '@/cadastro/tipos'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import type { AmbienteDoEvento, EventoEsocial, ReferenciaDoEvento } from '../../tipos'
import { matriculaNoEsocial } from '../contrato'

/**
 * Drops the first three parts of the key and keeps the rest, bars included: 'a|b|c|d|e' gives
 * 'd|e'. With no key, or nothing after the third part, the event's id stands in.
 */
export const fatoDoEvento = ({ chave, id }: EventoEsocial<object>): string => chave?.split('|').slice(3).join('|') || id

export async function fichaDaReferencia(
  mesa: MesaDoEsocial,
  { funcionarioId }: ReferenciaDoEvento,
): Promise<Funcionario> {
  const ficha = funcionarioId && (await mesa.ler<Funcionario>('funcionarios', funcionarioId))
  if (!ficha) throw new RecusaDoEsocial('Este evento é de uma pessoa, e a ficha dela não foi achada.')
  if (ficha.contratacaoCancelada) throw new RecusaDoEsocial(`A contratação de ${ficha.nome} foi cancelada.`)
  return ficha
}

/** O contrato de agora entre a pessoa e o empregador, como o governo o conhece neste ambiente. */
export interface Vinculo {
  /** Sem os de um contrato anterior, já desligado com outra matrícula. */
  eventos: EventoEsocial[]
  /** Aceitas ou em aberto. */
  admissoes: EventoEsocial[]
  /** O governo tem, ou está para ter, a admissão. */
  admitida: boolean
}

export async function lerVinculo(
  mesa: MesaDoEsocial,
  ficha: Funcionario,
  empresaId: string,
  ambiente: AmbienteDoEvento,
): Promise<Vinculo> {
  const todos = await mesa.lembrar(`eventos de ${ficha.id}`, () =>
    mesa.eventos(['referencia.funcionarioId', '==', ficha.id]),
  )
  const empresas = await mesa.doEmpregador(empresaId)
  const daqui = todos.filter(evento => empresas.includes(evento.empresaId ?? '') && evento.ambiente === ambiente)
  // A termination under the current registration stays out of this list, so a contract that has
  // itself ended keeps its events. Terminations without a registration are dropped too; otherwise
  // events lacking one would match below and vanish.
  const encerradas = daqui
    .filter(evento => evento.codigo === 'S-2299' && estaDePe(evento))
    .map(({ referencia }) => referencia?.matricula)
    .filter(matricula => matricula && matricula !== matriculaNoEsocial(ficha))
  const eventos = daqui.filter(({ referencia }) => !encerradas.includes(referencia?.matricula))
  const admissoes = eventos.filter(evento => evento.codigo === 'S-2200' && estaDePe(evento))
  // The mark on the record counts in production alone; elsewhere an S-2200 has to stand in that
  // environment.
  const peloSistemaAnterior = ambiente === 'producao' && !!ficha.esocial?.admissaoNoGoverno
  return { eventos, admissoes, admitida: admissoes.length > 0 || peloSistemaAnterior }
}

/** A ficha e o vínculo de quem vai ter uma mudança ou um afastamento informado. */
export async function pessoaAdmitida(
  mesa: MesaDoEsocial,
  referencia: ReferenciaDoEvento,
  empresaId: string,
  ambiente: AmbienteDoEvento,
  noVinculo: (ficha: Funcionario) => Funcionario | Promise<Funcionario> = ficha => ficha,
): Promise<Vinculo & { ficha: Funcionario }> {
  // Runs before the employer check, so a caller can swap in the record as it was at an earlier
  // employer.
  const ficha = await noVinculo(await fichaDaReferencia(mesa, referencia))
  if (!(await mesa.doEmpregador(empresaId)).includes(ficha.empresaId ?? ''))
    throw new RecusaDoEsocial('Esta pessoa não é desta empresa.')
  const vinculo = await lerVinculo(mesa, ficha, empresaId, ambiente)
  if (!vinculo.admitida)
    throw new RecusaDoEsocial(`Falta a admissão de ${ficha.nome} no eSocial deste ambiente: gere o S-2200 primeiro.`)
  return { ...vinculo, ficha }
}
