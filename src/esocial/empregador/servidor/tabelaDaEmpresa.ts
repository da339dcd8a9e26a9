import { marcadoPara } from '@/cadastro/esocial/situacoes'
import type { Empresa } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { mesmaEntrada } from '../../eventos/servidor/rascunhos'
import {
  type PedidoDeEvento,
  type Rascunho,
  type TipoDeEvento,
  tipoDeEvento,
} from '../../eventos/servidor/tipoDeEvento'
import type { EntradaDeTabela } from '../tabela'
import { trechosDaEmpresa } from '../trechosDaEmpresa'
import { rascunhoDaTabela } from './rascunhoDaTabela'

interface LeituraDaTabela<Entrada> {
  ler: (empresa: Empresa) => Entrada
  rotulo: string
  referencia?: Rascunho['referencia']
  /** Desde quando o sistema anterior manda: a linha que já valia altera-se, e só as de depois dela se incluem. */
  doAnterior?: Mes
}

interface Tabela<Entrada extends object> extends Pick<TipoDeEvento<Entrada>, 'montar'> {
  codigo: string
  preparar: (pedido: PedidoDeEvento<Entrada>, mesa: MesaDoEsocial) => Promise<LeituraDaTabela<Entrada>>
}

/** O que o governo tem em cada linha da tabela, pelo mês em que ela começa. */
async function linhasAceitas(
  mesa: MesaDoEsocial,
  codigo: string,
  { empresa, ambiente }: PedidoDeEvento,
  codLotacao?: string,
) {
  const eventos = await mesa.eventos(['empresaId', '==', empresa.id], ['codigo', '==', codigo])
  return new Map(
    eventos
      .filter(evento => evento.situacao === 'aceito' && evento.operacao !== 'exclusao' && evento.ambiente === ambiente)
      .filter(evento => evento.referencia?.codLotacao === codLotacao)
      .map(({ entrada }) => [String(entrada?.iniValid ?? ''), entrada]),
  )
}

/**
 * Uma tabela que sai da ficha da empresa. Cada mudança com data abre nela uma linha nova, e a de antes continua valendo até
 * a véspera. Sem se dizer qual, é a primeira que o governo ainda não tem como está na ficha.
 */
export const tabelaDaEmpresa = <Entrada extends EntradaDeTabela>({ codigo, montar, preparar }: Tabela<Entrada>) =>
  tipoDeEvento<Entrada>({
    montar,
    async preparar(pedido, mesa) {
      const { empresa, ambiente, anterior } = pedido
      const { ler, rotulo, referencia, doAnterior } = await preparar(pedido, mesa)
      const aceitas = await linhasAceitas(mesa, codigo, pedido, referencia?.codLotacao)
      const trechos = trechosDaEmpresa(empresa, ler(empresa).iniValid ?? '', ler, [...aceitas.keys()])
      const linhas = trechos.map(({ desde, valor }, i): Rascunho<Entrada> => {
        // O que o sistema anterior mandou está na produção: o ambiente de teste do governo começa vazio.
        const altera = i === 0 && doAnterior !== undefined && desde <= doAnterior && ambiente !== 'restrita'
        const entrada = { ...valor, iniValid: desde || null, ...('jaNoGoverno' in valor && { jaNoGoverno: altera }) }
        const rascunho = rascunhoDaTabela(entrada, rotulo, referencia)
        // O governo recusa a linha de um mês que ainda não chegou.
        const espera = i > 0 && ambiente !== 'falso' && marcadoPara(`${desde}-01`)
        return { ...rascunho, ...espera, operacao: altera ? 'alteracao' : 'inclusao' }
      })
      const desde = pedido.desde ?? anterior?.entrada?.iniValid
      if (desde) return linhas.findLast(({ entrada }) => (entrada.iniValid ?? '') <= desde) ?? linhas[0]!
      return linhas.find(({ entrada }) => !mesmaEntrada(aceitas.get(entrada.iniValid ?? ''), entrada)) ?? linhas.at(-1)!
    },
  })
