/*
 * Runs the union rule over a staff list and gives one row for each person who is active on the
 * date and not a freelancer. Each request joins the shared input with the person's own company and
 * post, and enquadrarPessoa answers it. The same request is then asked again with one optional
 * rule flipped, to show what that rule would change. Answers are remembered within a call, so
 * people in the same case are worked out once.
 */
import { categoriaDaFuncaoNaEmpresa } from '@/cadastro/cargos/categorias'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { naoEhFreelancer } from '@/cadastro/vinculo'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Instrumento } from '../instrumentos'
import { cnpjInteiro, enquadrarPessoa, funcaoPeloNome, pedidoDaPessoa, sindicatoNoEsocial } from './enquadrarPessoa'
import { casoNaRegua } from './reguaDaPessoa'
import type { ConflitoDeAcordos } from './somas'
import type { EnquadramentoNaData, PedidoDeEnquadramento, PostoDaRegua } from './tipos'

export interface QuadroAEnquadrar extends Omit<PedidoDeEnquadramento, 'pessoa' | 'empresa' | 'posto'> {
  pessoas: readonly Funcionario[]
  empresas: readonly Pick<Empresa, 'id' | 'esocial'>[]
  /**
   * Null when the person has no post: the row then has null post fields and the request goes
   * without one.
   */
  postoDaPessoa: (funcionarioId: string) => PostoDaRegua | null
}

interface SemEComARegra {
  sem: EnquadramentoNaData
  com: EnquadramentoNaData
  mudaInstrumento: boolean
  mudaCnpj: boolean
}

export interface LinhaDoEnquadramento {
  id: string
  nome: string
  cargo: string
  empresaId: string | null
  postoId: string | null
  postoNome: string | null
  r: EnquadramentoNaData
  /** O que o eSocial leva sem a chave. */
  cnpjHoje: string | null
  cnpjComChave: string | null
  muda: boolean
  semRegua: boolean
  porEmpresa: (SemEComARegra & { categoriaDaFuncao: string | null; categoriaDaEmpresa: string }) | null
  variosAcordos: { acordos: Instrumento[]; conflitos: ConflitoDeAcordos[]; com: EnquadramentoNaData } | null
  abrangencia: (SemEComARegra & { fora: EnquadramentoNaData['foraDaAbrangencia'] }) | null
}

type Regra = 'valeCategoriaPorEmpresa' | 'valeVariosAcordos' | 'valeAbrangencia'

function enquadrarCaso(pedido: PedidoDeEnquadramento, cnpjHoje: string | null) {
  const r = enquadrarPessoa(pedido)
  // Either sem or com always equals the answer already in hand, so a comparison costs one extra
  // run of the rule, not two.
  const se = (regra: Regra, vale: boolean) =>
    Boolean(pedido[regra]) === vale ? r : enquadrarPessoa({ ...pedido, [regra]: vale })
  // The rules passed here must be the ones the answer was made with: for an expired convention
  // sindicatoNoEsocial runs the rule again from the request, and would otherwise mix two settings.
  const cnpjDe = (enquadramento: EnquadramentoNaData, regras?: Partial<Record<Regra, boolean>>) =>
    sindicatoNoEsocial({ ...pedido, ...regras }, enquadramento).cnpj
  // When the rule yields no CNPJ today's one is kept, so muda stays false while semRegua turns
  // true.
  const cnpjComChave = cnpjDe(r) ?? cnpjHoje
  function comparar(regra: Regra): SemEComARegra {
    const sem = se(regra, false)
    const com = se(regra, true)
    const mudaInstrumento = sem.instrumento?.id !== com.instrumento?.id || sem.motivo !== com.motivo
    const mudaCnpj = (cnpjDe(sem, { [regra]: false }) ?? cnpjHoje) !== (cnpjDe(com, { [regra]: true }) ?? cnpjHoje)
    return { sem, com, mudaInstrumento, mudaCnpj }
  }

  const funcao = funcaoPeloNome(pedido.funcoes)(pedido.pessoa.cargo)
  const categoriaDaEmpresa = categoriaDaFuncaoNaEmpresa(funcao, pedido.pessoa.empresaId)
  const categoriaDaFuncao = funcao?.categoriaSindical?.trim() || null
  // A sum can only exist where an accord decides. With a single accord acordosSomados is still
  // null, and the row gets no variosAcordos.
  const somando = r.motivo === 'acordo' ? se('valeVariosAcordos', true) : null
  // foraDaAbrangencia is filled even with the rule off, so accords that would drop out are visible
  // before it is turned on.
  const noAlcance = r.foraDaAbrangencia.length ? comparar('valeAbrangencia') : null
  return {
    r,
    cnpjHoje,
    cnpjComChave,
    muda: cnpjComChave !== cnpjHoje,
    semRegua: !cnpjDe(r),
    porEmpresa:
      categoriaDaEmpresa && chaveDoNome(categoriaDaEmpresa) !== chaveDoNome(categoriaDaFuncao)
        ? { categoriaDaFuncao, categoriaDaEmpresa, ...comparar('valeCategoriaPorEmpresa') }
        : null,
    variosAcordos: somando?.acordosSomados
      ? {
          acordos: somando.acordosSomados.map(({ instrumento }) => instrumento),
          conflitos: somando.conflitosDosAcordos,
          com: somando,
        }
      : null,
    abrangencia: noAlcance && { fora: noAlcance.com.foraDaAbrangencia, ...noAlcance },
  }
}

/** O sindicato que o eSocial leva sem a chave: o da ficha, depois o padrão da empresa. */
export const cnpjDeSempre = (
  { esocial, empresaId }: Funcionario,
  empresas: ReadonlyMap<string, Pick<Empresa, 'esocial'>>,
) => cnpjInteiro(esocial?.cnpjSindCategProf) ?? cnpjInteiro(empresas.get(empresaId ?? '')?.esocial?.cnpjSindicatoPadrao)

/** O que a régua diz de cada pessoa do quadro, e o que cada regra opcional mudaria nela. */
export function enquadramentoPorPessoa(quadro: QuadroAEnquadrar): LinhaDoEnquadramento[] {
  const { pessoas, empresas, postoDaPessoa, ...comum } = quadro
  const empresasPorId = mapaPorId(empresas)
  // The key holds the person's case, the post, the date and today's CNPJ, but not the instruments
  // or the rule switches. Those are the same for the whole call, so this memory must not outlive
  // it.
  const lembrar = criarMemoria<ReturnType<typeof enquadrarCaso>>()
  return pessoas
    .filter(pessoa => naoEhFreelancer(pessoa) && estaAtivaEm(pessoa, comum.data))
    .map(pessoa => {
      const posto = postoDaPessoa(pessoa.id)
      const cnpjHoje = cnpjDeSempre(pessoa, empresasPorId)
      return {
        id: pessoa.id,
        nome: pessoa.nome,
        cargo: pessoa.cargo ?? '',
        empresaId: pessoa.empresaId || null,
        postoId: posto?.id ?? null,
        postoNome: posto?.nome ?? null,
        ...lembrar(`${casoNaRegua(pessoa, posto?.id, comum.data)}\n${cnpjHoje}`, () =>
          enquadrarCaso({ ...comum, ...pedidoDaPessoa(comum, pessoa, posto) }, cnpjHoje),
        ),
      }
    })
}
