import { lerDocumento } from '@nuvem/cliente/banco'
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { lerAtorAtual } from '@/sessao/atual'
import { classeDoErro } from '@/sessao/erros/classes'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { QuemRecebeOBem } from './termo'

export interface FichaDeQuemRecebe extends Omit<QuemRecebeOBem, 'nome'> {
  /** A que a empregava no dia: é dela que recebe o bem. */
  empresaId?: string
}

/** O que o termo diz da pessoa: como era no dia em que recebeu. */
export const quemRecebeNoDia = (ficha: Funcionario, dia: Dia): FichaDeQuemRecebe => ({
  cpf: ficha.cpf,
  matricula: (ficha.contratosAnteriores?.find(({ desligamentoEm }) => dia <= desligamentoEm) ?? ficha).matricula,
  funcao: fichaNaData(ficha, dia).cargo,
  empresaId: empresaNoDia(ficha, dia),
})

/** Os documentos da pessoa só estão na ficha inteira: quem não a lê imprime o termo sem eles. */
export async function lerQuemRecebe(id: string, dia: Dia): Promise<FichaDeQuemRecebe | null> {
  const ator = lerAtorAtual()
  const fichas = ator && leColecaoInteira('funcionarios', ator) ? 'funcionarios' : 'funcionarios_quadro'
  try {
    const ficha = (await lerDocumento(docDoAmbiente(fichas, id))).data<Funcionario>()
    return ficha ? quemRecebeNoDia(ficha, dia) : null
  } catch (erro) {
    if (classeDoErro(erro) === 'permission-denied') return null
    throw erro
  }
}
