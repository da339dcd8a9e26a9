import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { pedirExclusao } from '../../eventos/servidor/exclusao'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { retirarEvento } from '../../eventos/servidor/rascunhos'
import type { EventoEsocial } from '../../tipos'
import { diaRetratadoNaAdmissao } from '../contrato'
import { diasDeMudanca } from '../diasDeMudanca'
import { mudaComOPosto } from './mudaComOPosto'
import { desistirDaExclusao, estaParado, pessoaAcompanhada, tentarSozinho } from './porContaPropria'

const DESFEITA = 'A mudança foi desfeita na ficha.'

/** Desfeito o aumento, quem nesse dia mudou de posto pode ter ainda outro sindicato a informar. */
export async function temMudancaNoDia(mesa: MesaDoEsocial, ficha: Funcionario | null, dia: Dia): Promise<boolean> {
  if (!ficha || diasDeMudanca(ficha).includes(dia)) return !!ficha
  const empresa = ficha.empresaId ? await mesa.ler<Empresa>('empresas', ficha.empresaId) : null
  return !!empresa && mudaComOPosto(mesa, ficha, empresa, dia)
}

/** Descarta o S-2206 parado de um dia que deixou de ter mudança de contrato; devolve os descartados. */
export async function descartarS2206DoDia(mesa: MesaDoEsocial, funcionarioId: string, dia: Dia) {
  const ficha = await mesa.ler<Funcionario>('funcionarios', funcionarioId)
  if (await temMudancaNoDia(mesa, ficha, dia)) return []
  const parados = (await mesa.eventos(['referencia.funcionarioId', '==', funcionarioId])).filter(
    evento => evento.codigo === 'S-2206' && evento.entrada?.dtAlteracao === dia && estaParado(evento),
  )
  for (const evento of parados) await retirarEvento(mesa, evento, 'descartado', DESFEITA)
  return parados
}

/** Só os que contaram uma mudança com data: os outros não dependem dela. */
const aceitosDoDia = (eventos: readonly EventoEsocial[], dia: Dia) =>
  eventos.filter(
    ({ codigo, situacao, entrada }) =>
      codigo === 'S-2206' && situacao === 'aceito' && entrada?.dtAlteracao === dia && entrada.registradaEm,
  )

/**
 * O governo continuaria com o salário ou o cargo da mudança desfeita: a exclusão fica à espera de quem a aprove. A que foi
 * levada para antes da chegada não ganha outro evento, e o que há é o único que conta o contrato de agora.
 */
export async function excluirS2206DoDia(
  mesa: MesaDoEsocial,
  funcionarioId: string,
  dia: Dia,
  novoDia?: Dia,
): Promise<void> {
  const pessoa = await pessoaAcompanhada(mesa, funcionarioId)
  if (!pessoa || (await temMudancaNoDia(mesa, pessoa.ficha, dia))) return
  if (novoDia && novoDia < diaRetratadoNaAdmissao(pessoa.ficha, pessoa.empresa)) return
  for (const aceito of aceitosDoDia(pessoa.eventos, dia))
    await tentarSozinho(mesa, pedirExclusao(mesa, aceito, { motivo: DESFEITA }))
}

export async function manterS2206DoDia(mesa: MesaDoEsocial, funcionarioId: string, dia: Dia): Promise<void> {
  const { eventos = [] } = (await pessoaAcompanhada(mesa, funcionarioId)) ?? {}
  for (const aceito of aceitosDoDia(eventos, dia))
    await desistirDaExclusao(mesa, aceito, eventos, DESFEITA, 'O dia voltou a ter uma mudança de contrato.')
}
