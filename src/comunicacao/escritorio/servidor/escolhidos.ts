/*
 * Reads a person's current registration and reduces it to what an invitation needs: name, phone,
 * class, any impediment and whether they opted out. Employees and providers come from different
 * collections but end in the same shape. A person who is missing or out of reach keeps only type,
 * id and opt-out flag.
 */
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Banco, Registro } from '@nuvem/servidor/banco'
import type { Prestador } from '@/cadastro/prestador'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer, temEscalaDeFreelancer } from '@/cadastro/vinculo'
import type { Lotacao } from '@/escalas/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { pediuParaSair } from '../../conversas/servidor/recebeMassa'
import { celularValido, chaveDaConversa } from '../../conversas/telefone'
import { impedimentoDoPrestador } from '../grupos/pessoaDoPublico'
import type { ConvidadoDoGrupo } from '../tipos'
import type { Escolhido } from '../waQrMotor/convidados'

type Pessoa = Pick<ConvidadoDoGrupo, 'tipo' | 'id'>
type Leitor = Pick<Banco, 'ler' | 'buscar'>

/**
 * Without an `ator` the reach check is skipped, as in the automatic routine. Either the record
 * itself or the person's shifts can mark a freelancer, who is classed as 'prestador' although
 * still of type 'colaborador'.
 */
async function colaborador(banco: Leitor, ambiente: string, id: string, ator?: Ator): Promise<Partial<Escolhido>> {
  const raiz = `orgs/${ambiente}`
  const [ficha, escalas] = await Promise.all([
    banco.ler<Funcionario>(`${raiz}/funcionarios_quadro/${id}`),
    banco.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', id]] }),
  ])
  const alcanca = (achada: Registro<Funcionario>) =>
    !ator || estaAoAlcance('funcionarios_quadro', ator, { id, dados: achada as unknown as DadosCrus })
  // Not found and not allowed give the same empty result, so the caller cannot tell them apart.
  if (!ficha || !alcanca(ficha)) return {}
  return {
    nome: ficha.nome,
    telefone: ficha.tel ?? null,
    classe: ehFreelancer(ficha) || temEscalaDeFreelancer(id, escalas) ? 'prestador' : 'funcionario',
    impedimento: estaAtivaEm(ficha) ? null : 'Saiu da empresa.',
  }
}

/**
 * Takes no `ator`: the reach check applies to employees only. A record merged into another counts
 * as absent.
 */
async function prestador(banco: Leitor, ambiente: string, id: string): Promise<Partial<Escolhido>> {
  const ficha = await banco.ler<Prestador>(`orgs/${ambiente}/prestadores/${id}`)
  if (!ficha || ficha.juntadaEm) return {}
  const { nome, telefone = null, status } = ficha
  return { nome, telefone, classe: 'prestador', impedimento: impedimentoDoPrestador(status) }
}

/** Uma pessoa como o cadastro a tem agora. Com `ator`, a que ele não alcança é como se não existisse. */
export async function lerEscolhido(banco: Leitor, ambiente: string, pessoa: Pessoa, ator?: Ator): Promise<Escolhido> {
  const { tipo, id } = pessoa
  const ficha =
    tipo === 'colaborador' ? await colaborador(banco, ambiente, id, ator) : await prestador(banco, ambiente, id)
  const chave = chaveDaConversa(celularValido(ficha.telefone))
  // The opt-out is looked up by conversation key rather than by person, and only when the phone
  // yields one.
  return { tipo, id, ...ficha, saiu: chave !== '' && (await pediuParaSair(banco, ambiente, chave)) }
}

/**
 * Here `ator` is mandatory, and the answers keep the order of `pessoas`.
 */
export const lerEscolhidos = (
  banco: Leitor,
  ambiente: string,
  pessoas: readonly Pessoa[],
  ator: Ator,
): Promise<Escolhido[]> => Promise.all(pessoas.map(pessoa => lerEscolhido(banco, ambiente, pessoa, ator)))
