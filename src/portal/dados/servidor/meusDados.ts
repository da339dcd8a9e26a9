/*
 * Builds, on the server, the part of the portal with a person's own data. parteDosMeusDados reads
 * the papers, the company and the post, then turns the record into labelled groups of text, a list
 * of what is missing and a list of validities. Long numbers are shortened here, before the answer
 * leaves. The paper and validity helpers are exported and depend on the same record and the same
 * "hoje", so their results agree within one request.
 */
import { papeisExigidos } from '@/cadastro/papeis/papeisExigidos'
import { type DocumentoDaPessoa, type ResumoDosPapeis, situacaoDosPapeis } from '@/cadastro/papeis/situacaoDosPapeis'
import { completudeDaFicha } from '@/cadastro/prazos/completude'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { type SituacaoDaValidade, situacaoDaValidade } from '@/cadastro/validades'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { nomeDoBanco } from '@/data/tabelas/bancos'
import { mascararCpf } from '@/folha/contracheques/documento'
import { lerPosto } from '../../meu/servidor/lerPosto'
import { finalDoNumero } from '../../meu/servidor/numerosEscondidos'
import type { ParteDoPortal, QuemPedeNoPortal } from '../../meu/servidor/quemPede'

export interface ValidadeNoPortal {
  oQue: string
  validade: Dia | null
  situacao: 'em_dia' | 'vence' | 'vencida' | 'sem_data'
  texto: string
}

export interface MeusDadosNoPortal {
  falta: string[]
  validades: ValidadeNoPortal[]
  grupos: { titulo: string; linhas: { rotulo: string; valor: string }[] }[]
}

/**
 * Translates the register's validity states into the portal's names and words. The Record type
 * forces an entry for each state, so the spread in validadesDaPessoa always sets both situacao and
 * texto.
 */
const NO_PORTAL: Readonly<Record<SituacaoDaValidade, Pick<ValidadeNoPortal, 'situacao' | 'texto'>>> = {
  ok: { situacao: 'em_dia', texto: 'Em dia' },
  vencendo: { situacao: 'vence', texto: 'Perto de vencer' },
  vencido: { situacao: 'vencida', texto: 'Vencido' },
  'sem-data': { situacao: 'sem_data', texto: 'Sem data' },
}

/** Os documentos com validade que se pedem a esta pessoa. */
export const validadesDaPessoa = (ficha: Funcionario, hoje: Dia): (ValidadeNoPortal & { papel: string })[] =>
  papeisExigidos(ficha, hoje).flatMap(({ tipo, rotulo, validadeCampo }) => {
    // A paper with no validity field contributes nothing: flatMap flattens the empty array away.
    if (!validadeCampo) return []
    // An empty string becomes null, so a missing date has a single form from here on.
    const validade = ficha[validadeCampo] || null
    return [{ papel: tipo, oQue: rotulo, validade, ...NO_PORTAL[situacaoDaValidade(validade, hoje)] }]
  })

/** O que é a empresa que guarda ou preenche: não se pede a quem trabalha nela. */
const DA_EMPRESA: ReadonlySet<string> = new Set(['contrato', 'rescisao', 'aso-demissional', 'aviso-previo'])
/**
 * These are keys of the completeness check, not paper types as in the set above; parteDosMeusDados
 * uses them to leave company-filled fields out of "falta".
 */
const NA_FICHA_PELA_EMPRESA: ReadonlySet<string> = new Set(['cargo', 'empresa', 'admissao', 'salario'])

/** Os papéis que cabem à pessoa entregar; a quem não tem emprego aqui, nenhum. */
export async function lerPapeis({
  contexto,
  ambiente,
  ficha,
  temEmprego,
  hoje,
}: QuemPedeNoPortal): Promise<ResumoDosPapeis['itens']> {
  // Returns before the query, so a person without employment costs no read.
  if (!temEmprego) return []
  const guardados = await contexto.banco.buscar<DocumentoDaPessoa>(`orgs/${ambiente}/funcionarios_documentos`, {
    filtros: [['funcionarioId', '==', ficha.id]],
  })
  // The situation is worked out over the whole set of stored papers first, and the company's own
  // papers are removed from the result afterwards.
  return situacaoDosPapeis(ficha, guardados, hoje).itens.filter(({ exigencia }) => !DA_EMPRESA.has(exigencia.tipo))
}

/**
 * Joins in two levels so that empty pieces leave no separators. Rua A, 10, no complement, Centro,
 * Recife, PE gives "Rua A, 10 · Centro · Recife/PE"; without the number it starts with "Rua A",
 * with no comma.
 */
const endereco = ({ logradouro, numero, complemento, bairro, cidade, uf }: Funcionario): string =>
  [[logradouro, numero].filter(Boolean).join(', '), complemento, bairro, [cidade, uf].filter(Boolean).join('/')]
    .filter(Boolean)
    .join(' · ')

type Linha = [rotulo: string, valor: string | null | undefined]
/**
 * Rows whose value is empty, null or undefined are dropped, so a group can end up with no lines at
 * all.
 */
const grupo = (titulo: string, linhas: readonly Linha[]) => ({
  titulo,
  linhas: linhas.flatMap(([rotulo, valor]) => (valor ? [{ rotulo, valor }] : [])),
})

export const parteDosMeusDados: ParteDoPortal<MeusDadosNoPortal> = async quem => {
  const { contexto, ambiente, ficha, temEmprego, hoje } = quem
  // The three reads do not depend on each other and run together; if one fails, the whole part
  // fails. A record without empresaId skips the company read and yields null, which later drops
  // the "Empresa" row.
  const [papeis, empresa, posto] = await Promise.all([
    lerPapeis(quem),
    ficha.empresaId ? contexto.banco.ler<Empresa>(`orgs/${ambiente}/empresas/${ficha.empresaId}`) : null,
    lerPosto(contexto.banco, ambiente, ficha),
  ])
  // CPF, PIS, branch and account go through mascararCpf or finalDoNumero in this list; a new row
  // with such a number needs the same treatment, since the value is sent as written.
  const grupos = [
    grupo('Identificação', [
      ['Nome', ficha.nome],
      ['CPF', mascararCpf(ficha.cpf)],
      ['Matrícula', ficha.matricula],
      ['Nascimento', diaBr(ficha.dataNasc)],
      ['PIS', finalDoNumero(ficha.pis)],
    ]),
    grupo('Contato', [
      ['Telefone', ficha.tel || ficha.celular],
      ['E-mail', ficha.email],
      ['Endereço', endereco(ficha)],
    ]),
    grupo('Trabalho', [
      ['Empresa', empresa?.nome],
      ['Função', ficha.cargo],
      ['Posto', posto?.nome],
      ['Admissão', diaBr(ficha.admissao)],
      ['Saída', diaBr(ficha.desligamentoEm)],
    ]),
    grupo('Onde você recebe', [
      ['Banco', ficha.banco && nomeDoBanco(ficha.banco)],
      ['Agência', finalDoNumero(ficha.agencia, 2)],
      ['Conta', finalDoNumero(ficha.conta, 3)],
    ]),
  ]
  // Without employment both "falta" and "validades" are empty, yet the groups still come. The
  // internal "papel" is taken off each validity, and groups left without lines are removed so the
  // screen draws no empty card.
  return {
    ok: true,
    dados: {
      falta: temEmprego
        ? completudeDaFicha(ficha, { itens: papeis }).faltando.flatMap(({ chave, rotulo }) =>
            NA_FICHA_PELA_EMPRESA.has(chave) ? [] : rotulo,
          )
        : [],
      validades: temEmprego ? validadesDaPessoa(ficha, hoje).map(({ papel: _, ...validade }) => validade) : [],
      grupos: grupos.filter(({ linhas }) => linhas.length),
    },
  }
}
