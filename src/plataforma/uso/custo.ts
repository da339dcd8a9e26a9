import type { Dia } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { TotaisDeUso } from './agregado'
import { type PrecoDoUso, type TipoDeUso, tabelaDePrecos, type UsoPorTipo } from './precos'

const PRECOS: ReadonlyMap<string, PrecoDoUso> = new Map(tabelaDePrecos.map(preco => [preco.id, preco]))

/** Em bilionésimos de dólar. O que já se usou antes conta para a faixa de preço em que a quantidade cai. */
export function custoEmNano(tipo: string, quantidade: number, jaUsado = 0): number {
  const preco = PRECOS.get(tipo)
  if (!preco) return 0
  const de = inteiroPositivo(jaUsado)
  const ate = de + inteiroPositivo(quantidade)
  let custo = 0n
  let comeco = 0
  for (const { ateUnidades, nanoPorBloco } of preco.faixas ?? [{ ...preco, ateUnidades: null }]) {
    const fim = ateUnidades ?? Number.POSITIVE_INFINITY
    const naFaixa = Math.min(ate, fim) - Math.max(de, comeco)
    if (naFaixa > 0) custo += BigInt(naFaixa) * BigInt(nanoPorBloco)
    comeco = fim
  }
  return Number(custo / BigInt(preco.bloco))
}

/** O que se supõe que uma função ocupa enquanto responde. */
export const fatoresDasFuncoes = { miliVcpu: 1_000, memoriaMiB: 256 }

/** Os bytes que os aparelhos mediram; onde não puderam medir, cada arquivo pesa o que pesa em média um do cliente. */
export const estimarDownloadDeArquivos = (
  { arquivos, arquivosBytes }: Pick<TotaisDeUso, 'arquivos' | 'arquivosBytes'>,
  mediaArquivoBytes: number,
): number => inteiroPositivo(arquivosBytes) || inteiroPositivo(arquivos) * inteiroPositivo(mediaArquivoBytes)

/** O que os aparelhos contaram, em quantidades que têm preço. */
export const usoDosTotais = (totais: TotaisDeUso, mediaArquivoBytes: number): UsoPorTipo => ({
  'fs-leitura': totais.leituras,
  'fs-gravacao': totais.gravacoes,
  'fs-exclusao': totais.exclusoes,
  'fs-saida': totais.bytes,
  'fn-chamada': totais.chamadas,
  'fn-cpu': totais.chamadasMs * fatoresDasFuncoes.miliVcpu,
  'fn-memoria': totais.chamadasMs * fatoresDasFuncoes.memoriaMiB,
  'st-saida': estimarDownloadDeArquivos(totais, mediaArquivoBytes),
  'st-op-b': totais.arquivos,
})

export interface ItemDoCusto {
  id: TipoDeUso
  quantidade: number
  nano: number
}

/** O que um cliente custa a preço cheio: o que é grátis é do servidor inteiro, e não de cada um. */
export function custoDoUso(
  totais: TotaisDeUso,
  { mediaArquivoBytes, armazenamentoBytes }: { mediaArquivoBytes: number; armazenamentoBytes: number },
): { itens: ItemDoCusto[]; nano: number } {
  const quantidades = { ...usoDosTotais(totais, mediaArquivoBytes), 'st-armazenamento': armazenamentoBytes }
  const itens = (Object.entries(quantidades) as [TipoDeUso, number][])
    .map(([id, usado]) => ({ id, quantidade: inteiroPositivo(usado), nano: custoEmNano(id, usado) }))
    .filter(({ quantidade }) => quantidade > 0)
  return { itens, nano: somaDe(itens, ({ nano }) => nano) }
}

export interface LinhaDaConta {
  id: TipoDeUso
  quantidade: number
  gratis: number
  brutoNano: number
  liquidoNano: number
}

export interface ContaDoMes {
  linhas: LinhaDaConta[]
  brutoNano: number
  liquidoNano: number
}

function linhaDaConta({ id, gratis: franquia }: PrecoDoUso, dias: readonly number[], extra: number): LinhaDaConta {
  // O que sobra grátis num dia não passa para o outro. E o extra, que não é de dia nenhum, não tem franquia de dia.
  const [comFranquia, semFranquia] =
    franquia.periodo === 'dia' ? [dias, extra] : [[somaDe(dias, usado => usado) + extra], 0]
  const cheio = custoEmNano(id, semFranquia)
  const linha = { id, quantidade: semFranquia, gratis: 0, brutoNano: cheio, liquidoNano: cheio }
  for (const usado of comFranquia) {
    const gratis = Math.min(usado, franquia.quantidade)
    linha.quantidade += usado
    linha.gratis += gratis
    linha.brutoNano += custoEmNano(id, usado)
    linha.liquidoNano += custoEmNano(id, usado - gratis, gratis)
  }
  return linha
}

/** A conta do servidor inteiro; em `extras` vai o que se mede por mês, como os arquivos guardados. */
export function contaDoMes(porDia: Readonly<Record<Dia, UsoPorTipo>>, extras: UsoPorTipo = {}): ContaDoMes {
  const dias = Object.values(porDia)
  const linhas = tabelaDePrecos
    .map(preco => {
      const doTipo = dias.map(dia => inteiroPositivo(dia[preco.id]))
      return linhaDaConta(preco, doTipo, inteiroPositivo(extras[preco.id]))
    })
    .filter(({ quantidade }) => quantidade > 0)
  return {
    linhas,
    brutoNano: somaDe(linhas, ({ brutoNano }) => brutoNano),
    liquidoNano: somaDe(linhas, ({ liquidoNano }) => liquidoNano),
  }
}
