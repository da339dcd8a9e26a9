/*
 * Turns people, clients, postos or contracts into one common candidate shape, so that a single
 * list and a single set of filters can serve them all. The alvo picks a builder from a table, then
 * the result is filtered by company and sorted by name. The records must already have passed
 * through prepararCadastros, whose maps the builders use for lookups.
 */
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { comPontos, compararTexto } from '@/data/texto/basico'
import type { FiltroDeEmpresa } from '@/sessao/empresa'
import type { AlvoDoModelo } from '../modelo'
import type { CadastrosDaEmissao } from './cadastrosDaEmissao'

/**
 * Text that does not apply is an empty string, not undefined. The company filter looks at
 * empresaId, while empresa holds just the name.
 */
export interface CandidatoDaEmissao {
  id: string
  nome: string
  detalhe: string
  empresa: string
  cliente: string
  posto: string
  funcao: string
  situacao: string
  /** Ausente no que não é de uma empresa só. */
  empresaId?: string
}

/**
 * Spread first in the builders that use it, so that the fields written after it win.
 */
const SEM_RECORTE = { empresa: '', cliente: '', posto: '', funcao: '' }

const LISTAS: Readonly<Record<AlvoDoModelo, (cadastros: CadastrosDaEmissao) => CandidatoDaEmissao[]>> = {
  nenhum: () => [],
  colaborador: ({ colaboradores, lotacoes, empresa, dia }) =>
    colaboradores.map(pessoa => {
      const { id, nome, cargo = '' } = pessoa
      // The company on the day of the papers: someone moving from e2 to e1 after 31 December still
      // counts as e2 on the 27th.
      const empresaId = empresaNoDia(pessoa, dia)
      const lotacao = lotacoes.get(id)
      return {
        id,
        nome,
        detalhe: comPontos(cargo, lotacao?.postoNome),
        empresaId,
        empresa: empresa.get(empresaId ?? '')?.nome ?? '',
        cliente: lotacao?.clienteNome ?? '',
        posto: lotacao?.postoNome ?? '',
        funcao: cargo,
        situacao: estaAtivaEm(pessoa) ? 'Trabalhando' : 'Desligado',
      }
    }),
  // Clients carry no empresaId, and any status but 'Inativo', even a missing one, reads as
  // 'Ativo'.
  cliente: ({ clientes }) =>
    clientes.map(({ id, nome, cnpj, status }) => ({
      ...SEM_RECORTE,
      id,
      nome,
      detalhe: cnpj,
      situacao: status === 'Inativo' ? 'Inativo' : 'Ativo',
    })),
  // A posto has no company of its own here; it takes that of its contract, and none if the
  // contract is absent or not found.
  posto: ({ postos, cliente, contrato }) =>
    postos.map(posto => {
      const doCliente = cliente.get(posto.clienteId)?.nome ?? ''
      return {
        ...SEM_RECORTE,
        id: posto.id,
        nome: posto.nome,
        detalhe: doCliente,
        cliente: doCliente,
        empresaId: contrato.get(posto.contratoId ?? '')?.empresaId,
        situacao: postoAtivo(posto) ? 'Ativo' : 'Inativo',
      }
    }),
  contrato: ({ contratos, cliente, empresa }) =>
    contratos.map(({ id, numero, clienteId, empresaId = '', descricao = '', status = 'Ativo' }) => {
      const doCliente = cliente.get(clienteId)?.nome ?? ''
      return {
        ...SEM_RECORTE,
        id,
        nome: comPontos(numero, doCliente),
        detalhe: descricao,
        empresaId,
        empresa: empresa.get(empresaId)?.nome ?? '',
        cliente: doCliente,
        situacao: status,
      }
    }),
}

/** De quem se pode emitir, em ordem de nome; com uma empresa escolhida no cabeçalho, só os dela. */
export const candidatosDoAlvo = (
  alvo: AlvoDoModelo,
  cadastros: CadastrosDaEmissao,
  pertenceEmpresa: FiltroDeEmpresa['pertenceEmpresa'] = () => true,
): CandidatoDaEmissao[] =>
  LISTAS[alvo](cadastros)
    .filter(({ empresaId }) => pertenceEmpresa(empresaId))
    .sort((a, b) => compararTexto(a.nome, b.nome))
