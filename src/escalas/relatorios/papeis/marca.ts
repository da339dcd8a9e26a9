/*
 * Decides which company's brand a schedule paper carries. empresaDoAlvo follows the target's type
 * to a company id, marcaDoPapelDaEscala looks that id up, and marcaDaEmpresa combines the result
 * with the environment's identity.
 */
import type { Empresa } from '@/cadastro/tipos'
import { empresaDaOperacao } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { type AlvoDoPapel, type DadosDaMarca, peloId } from '../dadosDosPapeis'

function empresaDoAlvo({ tipo, alvoId, postos, contratos, escalas, funcionarios }: AlvoDoPapel & DadosDaMarca) {
  // alvoId changes meaning with tipo: an employee id for 'prestador', but a schedule id for
  // 'pessoa', which takes one more step to reach the employee.
  if (tipo === 'prestador') return peloId(funcionarios, alvoId)?.empresaId
  if (tipo === 'pessoa') return peloId(funcionarios, peloId(escalas, alvoId)?.funcionarioId)?.empresaId
  const onde = tipo === 'cliente' ? { clienteId: alvoId } : { postoId: alvoId }
  return empresaDaOperacao(onde, mapaPorId(postos), contratos)
}

/** O papel sai em nome da empresa do grupo que cumpre o serviço; sem saber qual, com a marca do ambiente. */
export function marcaDoPapelDaEscala(pedido: AlvoDoPapel & DadosDaMarca): {
  empresa: Empresa | null
  marca: MarcaDoPapel
} {
  const ativas = pedido.empresas.filter(({ ativo }) => ativo !== false)
  // The id is searched among all companies, inactive ones included. Only when that finds nothing
  // does a sole active company stand in; with two or more active, empresa stays null.
  const empresa = peloId(pedido.empresas, empresaDoAlvo(pedido)) ?? (ativas.length === 1 ? ativas[0]! : null)
  return { empresa, marca: marcaDaEmpresa(empresa, pedido.identidade) }
}
