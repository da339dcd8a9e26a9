import { comoMapa } from '@nuvem/comum/valores'
import { lerUsoDoEspaco } from '@/data/arquivos/usoDoEspaco'
import { type Dia, diasDoMes, type Mes } from '@/data/calendario/dias'
import { type AgregadoDeUso, agregarDias, juntarAgregados } from './agregado'
import { custoDoUso, custoEmNano, usoDosTotais } from './custo'
import type { TipoDeUso, UsoPorTipo } from './precos'
import { projecaoDoMes } from './projecao'

/** Os lotes que ainda é preciso ler para completar o mês: os de depois de `depoisDe`, até `ate`. */
export function lotesALer(mensais: readonly AgregadoDeUso[], mes: Mes): { depoisDe: string; ate: Dia } {
  const consolidados = mensais.flatMap(({ consolidadoAte }) => consolidadoAte ?? []).sort()
  return { depoisDe: consolidados[0] ?? `${mes}-00`, ate: diasDoMes(mes).at(-1)! }
}

/** O mês de cada cliente: o que já está somado nele e os lotes dos dias seguintes. */
export function usoDoMes(mensais: readonly AgregadoDeUso[], lotes: readonly unknown[]): Record<string, AgregadoDeUso> {
  const mensalDe = new Map(mensais.map(mensal => [mensal.orgId, mensal]))
  const jaSomado = (lote: unknown) => {
    const { orgId, dia } = comoMapa(lote)
    return String(dia) <= (mensalDe.get(String(orgId))?.consolidadoAte ?? '')
  }
  const porCliente = new Map(Object.entries(agregarDias(lotes.filter(lote => !jaSomado(lote)))))
  for (const [orgId, mensal] of mensalDe) {
    const depois = porCliente.get(orgId)
    porCliente.set(orgId, depois ? juntarAgregados(mensal, depois) : mensal)
  }
  return Object.fromEntries(porCliente)
}

export interface ArquivosDoCliente {
  bytes: number
  /** Quantos bytes tem em média um arquivo dele. */
  media: number
}

/** Lê um registro de `espaco_uso`. */
export function lerArquivosDoCliente(documento: unknown): ArquivosDoCliente {
  const { usadoBytes, arquivos } = lerUsoDoEspaco(documento)
  return { bytes: usadoBytes, media: arquivos > 0 ? Math.round(usadoBytes / arquivos) : 0 }
}

/** O que todos os clientes usaram em cada dia, em quantidades que têm preço. */
export function usoPorDia(
  porOrg: Readonly<Record<string, AgregadoDeUso>>,
  espaco: Readonly<Record<string, ArquivosDoCliente>>,
): Record<Dia, UsoPorTipo> {
  const porDia: Record<Dia, UsoPorTipo> = {}
  for (const [orgId, { dias }] of Object.entries(porOrg))
    for (const [dia, totais] of Object.entries(dias)) {
      const doDia = porDia[dia] ?? {}
      porDia[dia] = doDia
      const usado = usoDosTotais(totais, espaco[orgId]?.media ?? 0)
      for (const [tipo, quantidade] of Object.entries(usado) as [TipoDeUso, number][])
        doDia[tipo] = (doDia[tipo] ?? 0) + quantidade
    }
  return porDia
}

/** O que o cliente deve custar até o fim do mês de agora, em bilionésimos de dólar. */
export function custoProjetado(uso: AgregadoDeUso, { bytes, media }: ArquivosDoCliente, agoraMs: number): number {
  const porDia = Object.entries(uso.dias).map(([dia, totais]) => {
    const { nano } = custoDoUso(totais, { mediaArquivoBytes: media, armazenamentoBytes: 0 })
    return [dia, nano]
  })
  // Guardar os arquivos tem preço por mês: não cresce com os dias.
  return projecaoDoMes(Object.fromEntries(porDia), agoraMs).projecao + custoEmNano('st-armazenamento', bytes)
}

/** Os que têm mais, do maior para o menor; quem tem zero não entra. */
export function osMaiores<C extends string>(
  mapa: Readonly<Record<string, Record<C, number>>>,
  campo: NoInfer<C>,
  quantos: number,
): ({ nome: string } & Record<C, number>)[] {
  return Object.entries(mapa)
    .filter(([, uso]) => uso[campo] > 0)
    .sort(([a, umUso], [b, outroUso]) => outroUso[campo] - umUso[campo] || a.localeCompare(b))
    .slice(0, quantos)
    .map(([nome, uso]) => ({ nome, ...uso }))
}
