import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { autorDaMudanca } from '@/folha/contrato/autorDaMudanca'
import { registrarMudancaDeContrato } from '@/folha/contrato/registrarMudanca'
import { horasPorSemana } from '../jornada/escala'
import type { LotacaoGravada } from '../lotar/gravarLotacao'
import type { Lotacao } from '../tipos'
import { type DivergenciaDaJornada, divergenciaDaJornada } from './divergenciaDaJornada'

export interface JornadaAAtualizar extends DivergenciaDaJornada {
  funcionarioId: string
  nome: string
  /** Por semana; nulas quando só quem sabe do contrato as pode dizer. */
  horasDaEscala: number | null
}

async function lerFicha(id: string): Promise<Funcionario | null> {
  const dados = await lerDocumentoAtual('funcionarios', id)
  return dados && ({ ...dados, id } as Funcionario)
}

/** O que a lotação que acabou de ser gravada pede para mudar na jornada do contrato. */
export async function jornadaAAtualizar({ escalaId, dados }: LotacaoGravada): Promise<JornadaAAtualizar | null> {
  const guardada = dados.funcionarioId ? null : await lerDocumentoAtual('escalas', escalaId)
  const lotacao = { ...guardada, ...dados, id: escalaId } as Lotacao
  const ficha = lotacao.funcionarioId ? await lerFicha(lotacao.funcionarioId) : null
  const divergencia = ficha && divergenciaDaJornada(ficha, [lotacao])
  return (
    divergencia && { ...divergencia, funcionarioId: ficha.id, nome: ficha.nome, horasDaEscala: horasPorSemana(lotacao) }
  )
}

/** Devolve a recusa, quando há uma. A ficha é relida: o aviso pode ter ficado aberto enquanto ela mudava. */
export async function atualizarJornada({ funcionarioId, proposta }: JornadaAAtualizar): Promise<string | null> {
  const ficha = await lerFicha(funcionarioId)
  if (!ficha) throw new Error('a ficha não existe mais')
  const pedido = { aPartirDe: hoje(), motivo: 'jornada', novo: { jornada: proposta } } as const
  const mudanca = registrarMudancaDeContrato(ficha, pedido, autorDaMudanca(), hoje())
  if (!mudanca.ok) return mudanca.erro
  await gravarEdicao('funcionarios', funcionarioId, ficha, {
    vigenciasContratuais: mudanca.lista,
    esocial: { ...ficha.esocial, jornada: proposta },
  })
  return null
}
