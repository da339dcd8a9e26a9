import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import { GIB, type TipoDeUso, tabelaDePrecos } from './precos'
import type { UsoDoProjeto } from './usoDoServidor'

/** Quem conta o total real: é o próprio servidor, e não os aparelhos dos clientes. */
const QUEM_CONTA = 'servidor'

export const textosDoTotalReal = {
  titulo: `Total real do ${QUEM_CONTA}`,
  testar: `Testar a leitura do ${QUEM_CONTA}`,
  respondeu: `O ${QUEM_CONTA} respondeu: a leitura do total real funciona. Pode ligar o interruptor.`,
  naoLiberou: (motivo: string) =>
    `O ${QUEM_CONTA} não liberou a leitura: ${motivo || 'sem detalhe'}. Veja o passo a passo abaixo.`,
  ultimoRetrato: (retrato: Pick<UsoDoProjeto, 'dia' | 'erroGeral'> | undefined) => {
    if (!retrato) return 'Nenhum retrato ainda.'
    const { dia, erroGeral } = retrato
    const situacao = erroGeral ? `o ${QUEM_CONTA} recusou (${erroGeral.codigo}): ${erroGeral.mensagem}` : 'ok.'
    return `Último retrato: ${diaBr(dia)} — ${situacao}`
  },
  contou: (leituras: number) =>
    `Nos dias com retrato, o ${QUEM_CONTA} contou ${leituras.toLocaleString('pt-BR')} leituras`,
  passos: {
    titulo: `Para ver o total real, o ${QUEM_CONTA} guarda todo dia o que ele mesmo contou (liga-se uma vez):`,
    lista: [
      `aperte "Testar a leitura do ${QUEM_CONTA}";`,
      'quando funcionar, ligue "Ler o total real todo dia" em "Ajustes".',
    ],
    fecho: `Nada disso muda permissão de cliente nenhum: é só leitura de números do ${QUEM_CONTA}.`,
  },
  ajuste: `Só funciona depois que a leitura deu certo — use "Testar a leitura do ${QUEM_CONTA}" antes.`,
}

export interface Comparacao {
  reais: number
  medidas: number
  /** O que as funções leem no servidor e o que nenhuma tela mediu. */
  naoAtribuidas: number
  /** Quanto do total os clientes explicam, em %; nulo sem leitura nenhuma. */
  parte: number | null
}

/** As leituras que o servidor contou e as que os aparelhos mediram, nos mesmos dias. */
export const compararLeituras = (reais: number, medidas: number): Comparacao => ({
  reais,
  medidas,
  naoAtribuidas: Math.max(0, reais - medidas),
  parte: reais > 0 ? Math.round((medidas / reais) * 100) : null,
})

const NANO_POR_DOLAR = 1_000_000_000
const CENTAVOS_POR_DOLAR = 100

/** "US$ 1.234,56". */
export const dolaresEmTexto = (nano: number): string =>
  `US$ ${formatarCentavosSemMoeda((nano * CENTAVOS_POR_DOLAR) / NANO_POR_DOLAR)}`

export const centavosDeReais = (nano: number, cotacaoCentavos: number): number =>
  Math.round((nano / NANO_POR_DOLAR) * cotacaoCentavos)

const EM_BYTES: ReadonlySet<TipoDeUso> = new Set(
  tabelaDePrecos.filter(({ bloco }) => bloco === GIB).map(({ id }) => id),
)
const EM_SEGUNDOS: Partial<Record<TipoDeUso, { unidade: string; divisor: number }>> = {
  'fn-cpu': { unidade: 'vCPU-s', divisor: 1_000_000 },
  'fn-memoria': { unidade: 'GiB-s', divisor: 1_024_000 },
}

/** A quantidade como se lê: "1,5 GB", "320 vCPU-s", "12.000". */
export function medidaEmTexto(tipo: TipoDeUso, quantidade: number): string {
  if (EM_BYTES.has(tipo)) return tamanhoEmTexto(quantidade)
  const { unidade, divisor } = EM_SEGUNDOS[tipo] ?? { unidade: '', divisor: 1 }
  return `${Math.round(quantidade / divisor).toLocaleString('pt-BR')} ${unidade}`.trim()
}
