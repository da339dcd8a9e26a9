import { lerDocumento } from '@nuvem/cliente/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { lerAtorAtual } from '@/sessao/atual'
import { classeDoErro } from '@/sessao/erros/classes'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { QuemRecebeOBem } from './termo'

/** Os documentos da pessoa só estão na ficha inteira: quem não a lê imprime o termo sem eles. */
export async function lerQuemRecebe(id: string): Promise<Omit<QuemRecebeOBem, 'nome'> | null> {
  const ator = lerAtorAtual()
  const fichas = ator && leColecaoInteira('funcionarios', ator) ? 'funcionarios' : 'funcionarios_quadro'
  try {
    const ficha = (await lerDocumento(docDoAmbiente(fichas, id))).data<Funcionario>()
    return ficha ? { cpf: ficha.cpf, matricula: ficha.matricula, funcao: ficha.cargo } : null
  } catch (erro) {
    if (classeDoErro(erro) === 'permission-denied') return null
    throw erro
  }
}
