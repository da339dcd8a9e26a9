import { paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { kmEntre } from '@/financeiro/reembolsar/abastecimentoRepetido'
import { mesmaPessoa, naOrdemDoTempo, type ParDaVistoria, parearRetiradasEDevolucoes, quemEra } from '../regras/frota'
import type { EstadoDoUso, PessoaDaFrota, UsoDoVeiculo, Vistoria } from '../tipos'

type Par = Partial<Pick<ParDaVistoria, 'retiradaId' | 'devolucaoId'>>

/** Os pares que faltam guardar, carro a carro. */
function paresPropostos(vistorias: readonly Vistoria[]): Map<string, Par> {
  const porCarro = agruparPor(
    vistorias.filter(({ veiculoId, placa }) => veiculoId || placa),
    ({ veiculoId, placa }) => veiculoId || placa,
  )
  return new Map(
    [...porCarro.values()].flatMap(doCarro => Object.entries(parearRetiradasEDevolucoes(doCarro).mudancas)),
  )
}

/** O par guardado de cada vistoria vale mais do que o proposto: só se propõe a quem está em par nenhum. */
function paresDasVistorias(vistorias: readonly Vistoria[]): (vistoria: Vistoria) => string | null {
  const emPar = new Set(
    vistorias.flatMap(({ id, retiradaId, devolucaoId }) => {
      const outra = retiradaId || devolucaoId
      return outra ? [id, outra] : []
    }),
  )
  const propostos = paresPropostos(vistorias)
  return ({ id, tipo, retiradaId, devolucaoId }) => {
    const [guardado, campo] =
      tipo === 'Retirada' ? ([devolucaoId, 'devolucaoId'] as const) : ([retiradaId, 'retiradaId'] as const)
    if (guardado) return guardado
    const proposto = propostos.get(id)?.[campo]
    return proposto && !emPar.has(id) && !emPar.has(proposto) ? proposto : null
  }
}

const LOGO_A_SEGUIR_MS = 30 * 60_000

/**
 * Quem devolveu o carro, se não foi quem o retirou: algures no meio ele mudou de mãos. Quem o devolve para sair logo a seguir só
 * escreve o que o outro se esqueceu de escrever.
 */
export function quemOTrouxe(
  { retirada, devolucao }: UsoDoVeiculo,
  usos: readonly UsoDoVeiculo[],
): PessoaDaFrota | null {
  if (!retirada || !devolucao) return null
  if (mesmaPessoa(retirada, devolucao)) return null
  const saiuLogo = usos.some(({ retirada: outra }) => {
    const passou = outra?.veiculoId === devolucao.veiculoId ? (paraMs(outra.em) ?? 0) - (paraMs(devolucao.em) ?? 0) : -1
    return passou >= 0 && passou <= LOGO_A_SEGUIR_MS && mesmaPessoa(outra!, devolucao)
  })
  return saiuLogo ? null : quemEra(devolucao)
}

const ESTADO_DA_BAIXA: Readonly<Record<Vistoria['status'], EstadoDoUso>> = {
  Aprovada: 'baixa-dada',
  Reprovada: 'baixa-recusada',
  Pendente: 'aguardando-baixa',
}

const minutosEntre = (de: string | undefined, ate: string | undefined): number | null => {
  const saida = paraMs(de)
  const volta = paraMs(ate)
  return saida === null || volta === null ? null : Math.max(0, Math.round((volta - saida) / 60_000))
}

/**
 * A leitura de uma vistoria recusada não conta, aqui como na ficha do carro: fica a de antes dela, que pode ter chegado
 * depois, de um telefone sem sinal.
 */
function kmDaSaida(retirada: Vistoria, vistorias: readonly Vistoria[]): number | null {
  const { status, km, comparadaCom, kmAntes, veiculoId } = retirada
  if (status !== 'Reprovada') return km
  const desde = comparadaCom?.em
  const tardia = vistorias
    .filter(
      outra =>
        outra.veiculoId === veiculoId &&
        outra.km !== null &&
        outra.status !== 'Reprovada' &&
        !!desde &&
        outra.em > desde &&
        naOrdemDoTempo(outra, retirada) < 0,
    )
    .sort(naOrdemDoTempo)
    .at(-1)
  return tardia?.km ?? comparadaCom?.km ?? kmAntes ?? km
}

/** Recusada a volta, o carro andou até à leitura seguinte; sem nenhuma, a recusada é o que há. */
function kmDaVolta(devolucao: Vistoria, vistorias: readonly Vistoria[]): number | null {
  if (devolucao.status !== 'Reprovada') return devolucao.km
  const [seguinte] = vistorias
    .filter(
      outra =>
        outra.veiculoId === devolucao.veiculoId &&
        outra.km !== null &&
        (outra.status !== 'Reprovada' || outra.tipo === 'Retirada') &&
        naOrdemDoTempo(outra, devolucao) > 0,
    )
    .sort(naOrdemDoTempo)
  return seguinte ? kmDaSaida(seguinte, vistorias) : devolucao.km
}

interface MetadesDoUso {
  retirada: Vistoria | null
  devolucao: Vistoria | null
  retiradaForaDaLista: boolean
}

function montarUso(
  { retirada, devolucao, retiradaForaDaLista }: MetadesDoUso,
  emUso: boolean,
  vistorias: readonly Vistoria[],
): UsoDoVeiculo {
  const { id, veiculoId, placa, modelo } = (retirada ?? devolucao)!
  return {
    id,
    veiculoId,
    placa,
    modelo,
    retirada,
    devolucao,
    retiradaForaDaLista,
    estado: devolucao ? ESTADO_DA_BAIXA[devolucao.status] : emUso ? 'em-uso' : 'sem-devolucao',
    ultimoEm: (devolucao ?? retirada)!.em,
    minutos: minutosEntre(retirada?.em, devolucao?.em),
    kmRodado: kmEntre(retirada && kmDaSaida(retirada, vistorias), devolucao && kmDaVolta(devolucao, vistorias)),
  }
}

/** `retiradasAbertas`: as dos carros que estão agora na rua, como `estadoDoVeiculo` as diz. */
export function montarUsos(vistorias: readonly Vistoria[], retiradasAbertas: Iterable<string>): UsoDoVeiculo[] {
  const abertas = new Set(retiradasAbertas)
  const porId = new Map(vistorias.map(vistoria => [vistoria.id, vistoria]))
  const outraMetade = paresDasVistorias(vistorias)
  const usadas = new Set<string>()
  const usos: UsoDoVeiculo[] = []
  for (const retirada of porId.values()) {
    if (retirada.tipo !== 'Retirada') continue
    const devolucao = porId.get(outraMetade(retirada) ?? '')
    const fecha = devolucao?.tipo === 'Devolução' && !usadas.has(devolucao.id)
    if (fecha) usadas.add(devolucao.id)
    usos.push(
      montarUso(
        { retirada, devolucao: fecha ? devolucao : null, retiradaForaDaLista: false },
        abertas.has(retirada.id),
        vistorias,
      ),
    )
  }
  for (const devolucao of porId.values()) {
    if (devolucao.tipo !== 'Devolução' || usadas.has(devolucao.id)) continue
    const retiradaId = outraMetade(devolucao)
    const retiradaForaDaLista = Boolean(retiradaId && !porId.has(retiradaId))
    usos.push(montarUso({ retirada: null, devolucao, retiradaForaDaLista }, false, vistorias))
  }
  return usos.sort((a, b) => (paraMs(b.ultimoEm) ?? 0) - (paraMs(a.ultimoEm) ?? 0))
}
