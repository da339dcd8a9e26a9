/*
 * Works out where the cost of an expense lands and explains it in a sentence for the user. A posto
 * wins over a centro de custo, and with neither the cost stays with headquarters. Names and
 * contracts are looked up by id in the lists passed in.
 */
import { recebeTudo } from '@/data/leituras/recebeTudo'

type ComNome = { id: string; nome: string }

interface Pedido {
  postoId?: string | null
  centroCustoId?: string | null
  postos: readonly (ComNome & { clienteId?: string | null; contratoId?: string | null })[]
  clientes: readonly ComNome[]
  contratos: readonly { id: string; numero?: string }[]
  centrosCusto: readonly ComNome[]
}

/**
 * In the results built here, acao comes exactly with atencao true: a situation that needs no
 * attention offers no step to take.
 */
export interface DestinoDoCusto {
  situacao: 'contrato' | 'posto-sem-contrato' | 'posto-sumido' | 'setor' | 'estrutura'
  atencao: boolean
  texto: string
  acao?: string
  postoNome?: string
  clienteNome?: string
  contratoNumero?: string
  setorNome?: string
}

function destinoDoPosto({ postoId, postos, clientes, contratos }: Pedido): DestinoDoCusto {
  const posto = postos.find(({ id }) => id === postoId)
  // Must come before the next check, which would otherwise report a posto outside the user's
  // access as deleted and urge a change.
  if (!posto && !recebeTudo('postos'))
    return { situacao: 'posto-sumido', atencao: false, texto: 'Vai para um posto fora do seu acesso.' }
  if (!posto)
    return {
      situacao: 'posto-sumido',
      atencao: true,
      texto: 'O posto apontado não existe mais no cadastro — este gasto vai cair em estrutura (sede).',
      acao: 'Escolha outro posto, ou deixe em estrutura geral se for da sede mesmo.',
    }
  // A clienteId with no match still gives a truthy placeholder, so the message further down blames
  // just the missing contract.
  const clienteNome = posto.clienteId
    ? (clientes.find(({ id }) => id === posto.clienteId)?.nome ?? 'cliente não encontrado')
    : undefined
  const nomes = { postoNome: posto.nome, clienteNome }
  const vaiPara = `Vai para ${posto.nome}${clienteNome ? ` · cliente ${clienteNome}` : ''}`
  // A contratoId that matches nothing in the list counts as no contract.
  const contrato = contratos.find(({ id }) => id === posto.contratoId)
  if (contrato) {
    const texto = `${vaiPara}${contrato.numero ? ` · contrato ${contrato.numero}` : ''} — entra na margem desse contrato.`
    return { situacao: 'contrato', atencao: false, texto, ...nomes, contratoNumero: contrato.numero }
  }
  return {
    situacao: 'posto-sem-contrato',
    atencao: true,
    texto: clienteNome
      ? `${vaiPara} — mas o posto não diz de qual CONTRATO é, então este custo fica de fora da margem por contrato.`
      : `${vaiPara} — mas o posto não diz de qual cliente nem de qual contrato é.`,
    acao: 'Aponte o contrato na ficha do posto: vale para este lançamento e para todo o histórico.',
    ...nomes,
  }
}

export function destinoDoCusto(pedido: Pedido): DestinoDoCusto {
  if (pedido.postoId) return destinoDoPosto(pedido)
  if (pedido.centroCustoId) {
    // An unknown centroCustoId still yields 'setor', with its name left out of the sentence.
    const setorNome = pedido.centrosCusto.find(({ id }) => id === pedido.centroCustoId)?.nome
    const texto = `Vai para o setor interno${setorNome ? ` ${setorNome}` : ''} — é estrutura da empresa, rateada entre os contratos, e não entra no custo direto de nenhum cliente.`
    return { situacao: 'setor', atencao: false, texto, setorNome }
  }
  return {
    situacao: 'estrutura',
    atencao: true,
    texto:
      'Sem centro de custo, este gasto vira estrutura da sede: não chega a cliente nenhum e não conta contra o resultado de contrato nenhum.',
    acao: 'Se ele é de um posto, aponte o posto — é o que leva o custo ao cliente e ao contrato.',
  }
}
