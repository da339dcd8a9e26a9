import { noServidor } from '@nuvem/cliente/funcoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { ItemDoLote } from '@/data/gravacao/lote'
import { gravarEmLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import { type AutorDoEvento, montarEventoDoAtivo } from '../../bens/montarEvento'
import type { Ativo, LugarDoBem } from '../../tipos'

const BENS_POR_GRUPO = 50

/** Números nunca usados, um para cada bem. */
export async function reservarNumeros(quantos: number): Promise<string[]> {
  const reservar =
    noServidor<typeof import('../../bens/servidor/reservarNumeroPatrimonio.funcao')>('reservarNumeroPatrimonio')
  const { numeros = [] } = await reservar({ quantos })
  if (numeros.length !== quantos) throw new Error(`o servidor devolveu ${numeros.length} números para ${quantos} bens`)
  return numeros
}

export type DadosDoBemNovo = Partial<Omit<Ativo, 'id'>> & Pick<Ativo, 'categoria'>

interface BemNovo {
  id?: string
  numero: string
  dados: DadosDoBemNovo
  destino: LugarDoBem
  /** O do posto em que o bem entra. */
  clienteId: string | null
  autor: AutorDoEvento | null | undefined
  observacao?: string
}

/** O bem e a entrada dele, que entram juntos: sem ela o servidor não saberia onde ele está. */
export function registrosDoBemNovo({ numero, dados, destino, clienteId, autor, observacao, ...bem }: BemNovo) {
  const ativo: Ativo = {
    ...dados,
    id: bem.id ?? novoDocumento('ativos').id,
    patrimonio: numero,
    natureza: dados.categoria.toLowerCase().includes('linha') ? 'contrato' : 'unico',
    clienteId,
    derivadoEm: null,
  }
  const entrada = montarEventoDoAtivo(
    ativo,
    { tipo: 'entrada', destino, condicaoDepois: 'bom', observacao, clienteId },
    autor,
    agoraEmISO(),
  )
  const { id, ...data } = ativo
  const itens: ItemDoLote[] = [
    { name: 'ativos', id, data, criar: true },
    { name: 'ativos_eventos', id: novoDocumento('ativos_eventos').id, data: entrada, criar: true, semLog: true },
  ]
  return { id, itens }
}

interface Pedido {
  dados: DadosDoBemNovo
  quantidade: number
  /** De um lote, uma para cada unidade; as que faltam ficam sem série. */
  series: readonly string[]
  destino: LugarDoBem
  clienteId: string | null
  autor: AutorDoEvento | null | undefined
  aoAndar: (passo: string) => void
}

export interface BensCadastrados {
  ids: string[]
  /** O número do primeiro. */
  numero: string
  /** Por que os que faltam não entraram; nulo quando entraram todos. */
  parou: string | null
}

/** Cadastra os bens iguais, um grupo de cada vez. Lança só quando não entrou nenhum. */
export async function cadastrarBens(pedido: Pedido): Promise<BensCadastrados> {
  const { dados, quantidade, series, aoAndar, ...lugar } = pedido
  const ids: string[] = []
  let numero = ''
  const doLote = quantidade > 1 && { imei: '', codigoAntigo: '' }
  for (let i = 0; i < quantidade; i += BENS_POR_GRUPO) {
    const grupo = Math.min(BENS_POR_GRUPO, quantidade - i)
    aoAndar(quantidade === 1 ? 'Cadastrando…' : `Cadastrando ${i + 1} a ${i + grupo} de ${quantidade}…`)
    try {
      const numeros = await reservarNumeros(grupo)
      numero ||= numeros[0]!
      const novos = numeros.map((reservado, k) =>
        registrosDoBemNovo({
          ...lugar,
          numero: reservado,
          dados: { ...dados, ...doLote, ...(doLote && { serie: series[i + k] ?? '' }) },
        }),
      )
      await gravarEmLote(novos.flatMap(({ itens }) => itens))
      ids.push(...novos.map(({ id }) => id))
    } catch (erro) {
      if (!ids.length) throw erro
      const motivo = (erro instanceof Error && erro.message) || 'falha'
      return { ids, numero, parou: motivo }
    }
  }
  return { ids, numero, parou: null }
}
