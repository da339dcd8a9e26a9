import type { Cliente } from '@/cadastro/tipos'
import { postoAtivo } from '@/escalas/jornada/situacaoDoPosto'
import type { Posto } from '@/escalas/tipos'
import { municipioDaPrestacao } from '../../fiscal/municipioDaPrestacao'
import { issDoItem } from '../../fiscal/municipios'
import { servicoFiscalDoContrato } from '../../fiscal/servicoFiscalDoContrato'
import type { ServicosFiscais } from '../../fiscal/tipos'
import type { Contrato } from '../../tipos'

/** Sem posto na nota, serve qualquer um do cliente, desde que fiquem todos na mesma cidade. */
export function postoDaPrestacao(
  postoIds: readonly string[],
  postos: readonly Posto[],
  clienteId?: string | null,
): Posto | null {
  if (postoIds.length === 1) return postos.find(({ id }) => id === postoIds[0]) ?? null
  if (postoIds.length || !clienteId) return null
  const doCliente = postos.filter(
    posto => posto.clienteId === clienteId && postoAtivo(posto) && posto.municipio?.trim(),
  )
  const cidades = new Set(
    doCliente.map(({ municipio, uf }) => `${municipio?.trim()}/${uf?.trim() ?? ''}`.toLowerCase()),
  )
  return cidades.size === 1 ? doCliente[0]! : null
}

export function issDoLocalDaPrestacao(
  linha: { contratoId?: string; postoId?: string; clienteId?: string },
  dados: {
    config: ServicosFiscais | null
    contratos: readonly Contrato[]
    postos: readonly Posto[]
    clientes: readonly Cliente[]
  },
): { ibge: string; nome: string; issPct: number | null } | null {
  const { config } = dados
  if (!config) return null
  const contrato = dados.contratos.find(({ id }) => id === linha.contratoId)
  const clienteId = linha.clienteId || contrato?.clienteId
  const posto = postoDaPrestacao(linha.postoId ? [linha.postoId] : [], dados.postos, clienteId)
  const servico = servicoFiscalDoContrato(contrato, config, posto?.id)
  if (!servico) return null
  const cliente = dados.clientes.find(({ id }) => id === clienteId)
  const { municipio } = municipioDaPrestacao({ servico, posto, contrato, cliente, config })
  return (
    municipio && {
      ibge: municipio.ibge,
      nome: municipio.nome,
      issPct: issDoItem(municipio, servico.itemLc116),
    }
  )
}
