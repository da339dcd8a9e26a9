import { iguais } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { paraMs } from '@/data/calendario/fuso'
import { MAIOR_DEMORA_MS } from '@/data/offline/horaDoAparelho'
import { textoCanonico } from '@/data/texto/textoCanonico'
import { textos } from '@/frota/regras/valores'
import { conjuntoDe } from './juntarVisitas'
import { lerExecucaoVisita, lerVisita } from './leitura'
import { MAXIMO_DE_PONTOS } from './seguirPosicao'
import type { ObrigacaoDaVisita, VisitaAoPosto } from './tipos'
import { checklistFeito } from './visitaEstado'

/** Se este instante é de quando a rota se fazia. */
type NaRota = (em: unknown) => boolean

export const jaSeEncerrou = ({ status }: DadosCrus): boolean =>
  status === 'concluida' || status === 'encerrada_justificada'

/** Quem estava sem sinal não sabia do fim: conta tudo o que fez desde que a começou, por um mês. */
function desdeOComeco({ iniciadaEm }: DadosCrus): NaRota {
  const comeco = paraMs(iniciadaEm) ?? 0
  const aindaChega = comeco > Date.now() - MAIOR_DEMORA_MS
  return em => aindaChega && (paraMs(em) ?? 0) >= comeco
}

/** Por onde a pessoa andou depois do fim não é da rota. */
function ateOFim({ status, finalizadaEm, encerramento }: DadosCrus): NaRota {
  const fim = paraMs(status === 'encerrada_justificada' ? comoMapa(encerramento).decididoEm : finalizadaEm) ?? 0
  return em => (paraMs(em) ?? 0) <= fim
}

interface Parte {
  campos: (keyof VisitaAoPosto)[]
  feita: (visita: VisitaAoPosto) => boolean
  quando: (visita: VisitaAoPosto) => string | null | undefined
  /** Se condiz com o que a visita já tem. */
  cabe?: (visita: VisitaAoPosto, em: string) => boolean
}

const PARTES: readonly Parte[] = [
  {
    campos: ['chegadaEm', 'chegadaGeo', 'semSinalMin', 'idasEVindas'],
    feita: ({ chegadaEm }) => !!chegadaEm,
    quando: ({ chegadaEm }) => chegadaEm,
  },
  {
    campos: ['saidaEm', 'saidaGeo', 'ultimoSinalNoLocalEm'],
    feita: ({ saidaEm }) => !!saidaEm,
    quando: ({ saidaEm }) => saidaEm,
    cabe: ({ chegadaEm }, em) => !!chegadaEm && chegadaEm <= em,
  },
  { campos: ['checklist'], feita: checklistFeito, quando: ({ checklist }) => checklist?.em },
  { campos: ['ocorrencia'], feita: ({ ocorrencia }) => !!ocorrencia, quando: ({ ocorrencia }) => ocorrencia?.em },
  {
    campos: ['resumo', 'resumoEm', 'resumoMudadoEm'],
    feita: ({ resumo }) => !!resumo,
    quando: ({ resumoEm }) => resumoEm,
  },
  {
    campos: ['assinaturaResponsavel'],
    feita: ({ assinaturaResponsavel }) => !!assinaturaResponsavel,
    quando: ({ assinaturaResponsavel }) => assinaturaResponsavel?.em,
  },
]

/** O que este telefone acrescentou desde que leu a lista, e o outro não tem. */
function novos<T>(lida: readonly T[] = [], minha: readonly T[] = [], guardada: readonly T[] = []): T[] {
  const conhecidos = conjuntoDe([...lida, ...guardada])
  return minha.filter(item => !conhecidos.has(textoCanonico(item)))
}

function completarObrigacao(
  lida: ObrigacaoDaVisita | undefined,
  minha: ObrigacaoDaVisita | undefined,
  guardada: ObrigacaoDaVisita,
  naRota: NaRota,
): ObrigacaoDaVisita {
  if (minha?.nome !== guardada.nome || !naRota(minha.feitaEm) || iguais(minha, lida ?? null)) return guardada
  return {
    ...guardada,
    feitaEm: guardada.feitaEm ?? minha.feitaEm,
    fotos: [...guardada.fotos, ...novos(lida?.fotos, minha.fotos, guardada.fotos)],
  }
}

function completarVisita(
  lida: VisitaAoPosto | undefined,
  minha: VisitaAoPosto,
  guardada: VisitaAoPosto,
  naRota: NaRota,
): VisitaAoPosto {
  const completa = { ...guardada }
  for (const { campos, feita, quando, cabe = () => true } of PARTES) {
    const em = quando(minha)
    const entra =
      !feita(completa) && feita(minha) && naRota(em) && (!lida || quando(lida) !== em) && cabe(completa, em!)
    const deles = entra ? campos.filter(campo => minha[campo] !== undefined) : []
    Object.assign(completa, Object.fromEntries(deles.map(campo => [campo, minha[campo]])))
  }
  completa.obrigacoes = guardada.obrigacoes.map((dela, i) =>
    completarObrigacao(lida?.obrigacoes[i], minha.obrigacoes[i], dela, naRota),
  )
  const achados = novos(lida?.observacoes, minha.observacoes, guardada.observacoes).filter(({ em }) => naRota(em))
  if (!achados.length) return completa
  return {
    ...completa,
    observacoes: [...(guardada.observacoes ?? []), ...achados],
    // Um aparelho disse que não houve nada sem saber do que o outro já tinha registrado.
    ...(completa.ocorrencia && { ocorrencia: { ...completa.ocorrencia, resposta: 'sim' } }),
  }
}

/** Um posto que a base acrescentou a meio, e que só este telefone conhecia. */
const porFazer = ({ postoId, obrigacoes, checklist }: VisitaAoPosto): VisitaAoPosto =>
  lerVisita({
    postoId,
    obrigacoes: obrigacoes.map(({ nome }) => ({ nome })),
    ...(checklist && { checklist: { modeloId: checklist.modeloId, nome: checklist.nome } }),
  })

/**
 * De uma gravação que chega depois de a rota se encerrar, o que o telefone fez e ela não tem. Nada do que lá está sai nem muda;
 * vazio quando nada se acrescenta.
 */
export function oQueFaltava(guardada: DadosCrus, chegou: DadosCrus): DadosCrus {
  const naRota = desdeOComeco(guardada)
  const { visitas: tinha, trilha } = lerExecucaoVisita(guardada)
  const [lidas, minhas] = [chegou.visitasLidas, chegou.visitas].map(
    visitas =>
      new Map(
        comoLista(visitas)
          .map(lerVisita)
          .map(visita => [visita.postoId, visita]),
      ),
  ) as [Map<string, VisitaAoPosto>, Map<string, VisitaAoPosto>]

  const tem = new Set(tinha.map(({ postoId }) => postoId))
  const acrescentadas = [...minhas.values()]
    .filter(({ postoId, chegadaEm }) => !tem.has(postoId) && naRota(chegadaEm))
    .map(porFazer)
  const visitas = [...tinha, ...acrescentadas].map(visita => {
    const minha = minhas.get(visita.postoId)
    return minha ? completarVisita(lidas.get(visita.postoId), minha, visita, naRota) : visita
  })
  const clientesIds = textos([...comoLista(guardada.clientesIds), ...comoLista(chegou.clientesIds)])

  // Os pontos chegam para se unirem aos que há.
  const pontos = comoLista(comoMapa(chegou.trilha).v ?? chegou.trilha)
  const daTrilha = comoMapa(chegou.trilha).$m === 'tirar' ? [] : lerExecucaoVisita({ trilha: pontos }).trilha
  const instantes = new Set(trilha.map(({ em }) => em))
  const antesDoFim = ateOFim(guardada)
  const novosPontos = daTrilha
    .filter(({ em }) => naRota(em) && antesDoFim(em) && !instantes.has(em))
    .slice(0, Math.max(0, MAXIMO_DE_PONTOS - trilha.length))
  const emOrdem = [...trilha, ...novosPontos].sort((a, b) => Date.parse(a.em) - Date.parse(b.em))

  const doPainel = ['painelInicio', 'painelFim'].filter(campo => !guardada[campo] && naRota(comoMapa(chegou[campo]).em))
  const campos = {
    ...(!iguais(visitas, tinha) && { visitas }),
    ...(acrescentadas.length > 0 && { clientesIds }),
    ...(novosPontos.length > 0 && { trilha: emOrdem }),
    ...Object.fromEntries(doPainel.map(campo => [campo, chegou[campo]])),
  }
  const jaDitos = comoLista(guardada.paraConferir)
  const paraConferir = textos([...jaDitos, ...comoLista(comoMapa(chegou.paraConferir).v ?? chegou.paraConferir)])
  const entra = Object.keys(campos).length > 0 && paraConferir.length > jaDitos.length
  return { ...campos, ...(entra && { paraConferir }) }
}

const SO_DIZEM_COMO_VAI = [
  'aparelho',
  'aparelhoEm',
  'atualizadoEm',
  'clientesIds',
  'finalizadaEm',
  'paraConferir',
  'postosIds',
  'proximaEscolhida',
  'trilha',
  'ultimaPosicao',
  'visitas',
  'visitasLidas',
]

/** Se esta gravação traz alguma coisa que alguém fez, e não só como a rota ia, ou que também aqui se acabou. */
export function trazTrabalho({ status = 'concluida', ...chegou }: DadosCrus): boolean {
  const lidas = conjuntoDe(comoLista(chegou.visitasLidas))
  return (
    status !== 'concluida' ||
    Object.keys(chegou).some(campo => !SO_DIZEM_COMO_VAI.includes(campo)) ||
    comoLista(chegou.visitas).some(visita => !!comoMapa(visita).chegadaEm && !lidas.has(textoCanonico(visita)))
  )
}
