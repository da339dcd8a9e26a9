import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { autorDaMudanca } from '@/folha/contrato/autorDaMudanca'
import { registrarMudancaDeContrato } from '@/folha/contrato/registrarMudanca'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { horasPorSemanaDeAgora, lotacaoDeAgora } from '../jornada/lotacaoNoPeriodo'
import type { LotacaoGravada } from '../lotar/gravarLotacao'
import type { Lotacao } from '../tipos'
import { type DivergenciaDaJornada, divergenciaDaJornada } from './divergenciaDaJornada'
import { daPessoa } from './historicoDaEscala'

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

/** O que a lotação que acabou de ser gravada pede para mudar na jornada do contrato, que é a de todos os postos da pessoa. */
export async function jornadaAAtualizar({ escalaId, dados }: LotacaoGravada): Promise<JornadaAAtualizar | null> {
  const guardada = dados.funcionarioId ? null : await lerDocumentoAtual('escalas', escalaId)
  const lotacao = { ...guardada, ...dados, id: escalaId } as Lotacao
  // Uma diária não é do contrato, ainda que também a faça quem tem um.
  const conta = lotacao.funcionarioId && lotacaoEmVigor(lotacao) && !ehFreelancer({ tipoJornada: lotacao.tipoJornada })
  const ficha = conta ? await lerFicha(lotacao.funcionarioId) : null
  if (!ficha) return null
  const outras = (await lerUmaVez('escalas', daPessoa(ficha.id))).filter(({ id }) => id !== escalaId)
  const lotacoes = [...outras, lotacao]
  const escala = lotacaoDeAgora(lotacoes, ficha.id, lotacao)
  const divergencia = divergenciaDaJornada(ficha, escala ? [escala] : [])
  const horasDaEscala = horasPorSemanaDeAgora(lotacoes, lotacao)
  return divergencia && { ...divergencia, funcionarioId: ficha.id, nome: ficha.nome, horasDaEscala }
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
