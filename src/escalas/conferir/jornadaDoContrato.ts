import { CAMPO_ID } from '@nuvem/comum/consulta'
import { autorDaMudanca } from '@/cadastro/contrato/autorDaMudanca'
import { registrarMudancaDeContrato } from '@/cadastro/contrato/registrarMudanca'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { lerComValores } from '@/data/leituras/umaVez'
import { comPontoFinal } from '@/data/texto/basico'
import { motivoDoErro } from '@/sessao/erros/frases'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { horasPorSemanaDeAgora, lotacaoDeAgora } from '../jornada/lotacaoNoPeriodo'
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

export interface JornadasConferidas {
  /** Todos de quem mudou uma lotação: o que antes se pedia para eles já não vale. */
  deQuem: ReadonlySet<string>
  aAtualizar: JornadaAAtualizar[]
}

/** O que as lotações que acabaram de ser gravadas pedem para mudar na jornada do contrato, que é a de todos os postos da pessoa. */
export async function conferirJornadas(gravadas: readonly LotacaoGravada[]): Promise<JornadasConferidas> {
  const semPessoa = gravadas.filter(({ dados }) => !dados.funcionarioId).map(({ escalaId }) => escalaId)
  const guardadas = mapaPorId(await lerComValores('escalas', CAMPO_ID, semPessoa))
  const novas = gravadas.map(
    ({ escalaId, dados }) => ({ ...guardadas.get(escalaId), ...dados, id: escalaId }) as Lotacao,
  )
  // Uma diária não é do contrato, ainda que também a faça quem tem um.
  const contam = novas.filter(
    lotacao => lotacao.funcionarioId && lotacaoEmVigor(lotacao) && !ehFreelancer({ tipoJornada: lotacao.tipoJornada }),
  )
  const porPessoa = new Map(contam.map(lotacao => [lotacao.funcionarioId, lotacao]))
  const [fichas, delas] = await Promise.all([
    lerComValores('funcionarios', CAMPO_ID, porPessoa.keys()),
    lerComValores('escalas', 'funcionarioId', porPessoa.keys()),
  ])
  const lotacoes = agruparPor([...mapaPorId([...delas, ...novas]).values()], ({ funcionarioId }) => funcionarioId)
  const aAtualizar = fichas.flatMap(ficha => {
    const [lotacao, todas] = [porPessoa.get(ficha.id)!, lotacoes.get(ficha.id)!]
    const escala = lotacaoDeAgora(todas, ficha.id, lotacao)
    const divergencia = divergenciaDaJornada(ficha, escala ? [escala] : [])
    const horasDaEscala = horasPorSemanaDeAgora(todas, lotacao)
    return divergencia ? { ...divergencia, funcionarioId: ficha.id, nome: ficha.nome, horasDaEscala } : []
  })
  return { deQuem: new Set(novas.map(({ funcionarioId }) => funcionarioId)), aAtualizar }
}

/** O contrato novo pede as horas por semana, e a escala não as decide: só quem sabe dele as pode dizer. */
export const faltamAsHoras = ({ proposta }: JornadaAAtualizar): boolean => proposta.qtdHrsSem === undefined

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

/** A que falha não segura as outras. */
export async function atualizarJornadas(jornadas: readonly JornadaAAtualizar[]) {
  const recusas = await Promise.all(jornadas.map(jornada => atualizarJornada(jornada).catch(motivoDoErro)))
  return {
    feitas: jornadas.filter((_, i) => recusas[i] === null),
    falhas: jornadas.flatMap(({ nome }, i) => (recusas[i] === null ? [] : `${nome}: ${comPontoFinal(recusas[i])}`)),
  }
}
