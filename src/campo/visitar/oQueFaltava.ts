import { iguais } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { paraMs } from '@/data/calendario/fuso'
import { textoCanonico } from '@/data/texto/textoCanonico'
import { textos } from '@/frota/regras/valores'
import { conjuntoDe } from './juntarVisitas'
import { lerExecucaoVisita, lerVisita } from './leitura'
import type { ObrigacaoDaVisita, VisitaAoPosto } from './tipos'
import { checklistFeito } from './visitaEstado'

type Durante = (em: unknown) => boolean

export const jaSeEncerrou = ({ status }: DadosCrus): boolean =>
  status === 'concluida' || status === 'encerrada_justificada'

/** Uma rota que a base encerrou durou até ela decidir: quem estava sem sinal não sabia do pedido. */
function enquantoDurava({ iniciadaEm, finalizadaEm, status, encerramento }: DadosCrus): Durante {
  const comeco = paraMs(iniciadaEm)
  const fim = paraMs(status === 'encerrada_justificada' ? comoMapa(encerramento).decididoEm : finalizadaEm)
  return em => {
    const ms = paraMs(em)
    return ms !== null && comeco !== null && fim !== null && ms >= comeco && ms <= fim
  }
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
  durante: Durante,
): ObrigacaoDaVisita {
  if (minha?.nome !== guardada.nome || !durante(minha.feitaEm) || iguais(minha, lida ?? null)) return guardada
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
  durante: Durante,
): VisitaAoPosto {
  const completa = { ...guardada }
  for (const { campos, feita, quando, cabe = () => true } of PARTES) {
    const em = quando(minha)
    const entra =
      !feita(completa) && feita(minha) && durante(em) && (!lida || quando(lida) !== em) && cabe(completa, em!)
    const deles = entra ? campos.filter(campo => minha[campo] !== undefined) : []
    Object.assign(completa, Object.fromEntries(deles.map(campo => [campo, minha[campo]])))
  }
  completa.obrigacoes = guardada.obrigacoes.map((dela, i) =>
    completarObrigacao(lida?.obrigacoes[i], minha.obrigacoes[i], dela, durante),
  )
  const achados = novos(lida?.observacoes, minha.observacoes, guardada.observacoes).filter(({ em }) => durante(em))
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
 * De uma gravação que chega depois de a rota se encerrar, o que ainda lhe faltava e se fez enquanto ela durava. Nada do que lá
 * está sai nem muda; vazio quando nada se acrescenta.
 */
export function oQueFaltava(guardada: DadosCrus, chegou: DadosCrus): DadosCrus {
  const durante = enquantoDurava(guardada)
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
    .filter(({ postoId, chegadaEm }) => !tem.has(postoId) && !lidas.has(postoId) && durante(chegadaEm))
    .map(porFazer)
  const visitas = [...tinha, ...acrescentadas].map(visita => {
    const minha = minhas.get(visita.postoId)
    return minha ? completarVisita(lidas.get(visita.postoId), minha, visita, durante) : visita
  })
  const clientesIds = textos([...comoLista(guardada.clientesIds), ...comoLista(chegou.clientesIds)])

  // Os pontos chegam para se unirem aos que há.
  const pontos = comoLista(comoMapa(chegou.trilha).v ?? chegou.trilha)
  const daTrilha = comoMapa(chegou.trilha).$m === 'tirar' ? [] : lerExecucaoVisita({ trilha: pontos }).trilha
  const instantes = new Set(trilha.map(({ em }) => em))
  const novosPontos = daTrilha.filter(({ em }) => durante(em) && !instantes.has(em))

  const doPainel = ['painelInicio', 'painelFim'].filter(
    campo => !guardada[campo] && durante(comoMapa(chegou[campo]).em),
  )
  return {
    ...(!iguais(visitas, tinha) && { visitas }),
    ...(acrescentadas.length > 0 && { clientesIds }),
    ...(novosPontos.length > 0 && { trilha: [...comoLista(guardada.trilha), ...novosPontos] }),
    ...Object.fromEntries(doPainel.map(campo => [campo, chegou[campo]])),
  }
}
