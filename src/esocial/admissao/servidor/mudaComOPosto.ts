import { iguais } from '@nuvem/comum/consulta'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { contratoDaEntrada, fichaRegistradaEm } from '../contrato'
import { cadastroDaPessoa } from './cadastroDaPessoa'

/** O que o contrato diz ao governo e sai do posto: o sindicato é o do lugar, e a jornada que a ficha não tem, a da escala. */
async function peloPosto(mesa: MesaDoEsocial, ficha: Funcionario, empresa: Empresa, dia: Dia) {
  const cadastro = await cadastroDaPessoa(mesa, ficha, empresa, dia)
  const { cnpjSindCategProf, dtBase, horario } = contratoDaEntrada(fichaRegistradaEm(ficha, dia), cadastro, dia)
  return { cnpjSindCategProf, dtBase, tpJornada: horario.tpJornada, horNoturno: horario.horNoturno }
}

/** Se o posto em que a pessoa passou a estar nesse dia muda o que o governo sabe do contrato dela. */
export async function mudaComOPosto(
  mesa: MesaDoEsocial,
  ficha: Funcionario,
  empresa: Empresa,
  dia: Dia,
): Promise<boolean> {
  const vespera = await peloPosto(mesa, ficha, empresa, somarDias(dia, -1))
  return !iguais(vespera, await peloPosto(mesa, ficha, empresa, dia))
}
