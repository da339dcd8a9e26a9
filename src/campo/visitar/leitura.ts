/*
 * Turns untyped stored values into the route, visit and execution shapes that the neighbouring
 * code works with, putting a default or null where a field cannot be used. An execution passes its
 * visits through lerVisita, which reads their obligations with lerObrigacao; a planned route
 * builds its stops with lerParada. No state is shared: the readers build new objects. Executions,
 * visits and obligations spread the raw map first and overwrite the known fields after it, so that
 * order must stay or raw values would win.
 */
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { inteiroEntre, numero, texto, textos, umDe } from '@/frota/regras/valores'
import {
  type ExecucaoVisita,
  ehInstanteValido,
  type ObrigacaoDaVisita,
  type ParadaDaRota,
  type RotaDeVisita,
  type VisitaAoPosto,
} from './visitaEstado'

// Os leitores deixam como estão os campos que não conhecem: o telefone grava de volta a lista que leu.

const instante = (valor: unknown): string | null => (ehInstanteValido(valor) ? valor : null)
/**
 * An empty text also becomes null, so callers meet one form of absence instead of two.
 */
const textoOuNulo = (valor: unknown, maximo: number): string | null => texto(valor, maximo) || null

const lerPermanencia = ({ permanenciaMinMin }: Record<string, unknown>) => inteiroEntre(permanenciaMinMin, 1, 1440)

/**
 * Gives a list of one stop or none, so that flatMap in lerRotaDeVisita drops the unusable ones
 * without a second filter.
 */
const lerParada = (valor: unknown): ParadaDaRota[] => {
  const cru = comoMapa(valor)
  const postoId = texto(cru.postoId, 80)
  const lat = numero(cru.lat)
  const lng = numero(cru.lng)
  // The coordinates are compared with null because 0 is a valid latitude or longitude and a truth
  // test would discard it.
  if (!postoId || lat === null || lng === null) return []
  return [
    {
      postoId,
      postoNome: texto(cru.postoNome, 200) || 'Posto',
      clienteId: textoOuNulo(cru.clienteId, 80),
      clienteNome: textoOuNulo(cru.clienteNome, 200),
      lat,
      lng,
      raioM: numero(cru.raioM) ?? 100,
      ordem: numero(cru.ordem) ?? 0,
    },
  ]
}

/**
 * The id argument counts only when the record carries none of its own. Unlike the visit, the route
 * is built from the listed fields alone, so anything else in the record is absent from the result.
 */
export function lerRotaDeVisita(valor: unknown, id = ''): RotaDeVisita {
  const cru = comoMapa(valor)
  return {
    id: texto(cru.id, 80) || id,
    nome: texto(cru.nome, 200),
    supervisorId: texto(cru.supervisorId, 80),
    supervisorNome: texto(cru.supervisorNome, 200),
    data: texto(cru.data, 10),
    diasSemana: comoLista(cru.diasSemana).filter(dia => inteiroEntre(dia, 0, 6) === dia) as number[],
    horaInicio: texto(cru.horaInicio, 5),
    permanenciaMinMin: lerPermanencia(cru),
    paradas: comoLista(cru.paradas)
      .flatMap(lerParada)
      .sort((a, b) => a.ordem - b.ordem),
    obrigacoes: textos(cru.obrigacoes),
    status: texto(cru.status, 40),
    enviarRelatorioAoConcluir: cru.enviarRelatorioAoConcluir === true,
    checklistId: textoOuNulo(cru.checklistId, 80),
    checklistNome: textoOuNulo(cru.checklistNome, 200),
    clientesIds: textos(cru.clientesIds),
    postosIds: textos(cru.postosIds),
  }
}

const lerObrigacao = (valor: unknown): ObrigacaoDaVisita => {
  const cru = comoMapa(valor)
  return {
    ...cru,
    nome: texto(cru.nome, 200),
    feitaEm: instante(cru.feitaEm),
    fotoUrl: textoOuNulo(cru.fotoUrl, 500),
    fotos: textos(cru.fotos),
  }
}

export function lerVisita(valor: unknown): VisitaAoPosto {
  const cru = comoMapa(valor)
  // These four are kept out of resto because they are optional: each returns below only if it
  // reads as usable. Left in resto, a malformed value would survive the spread.
  const { checklist, ocorrencia, assinaturaResponsavel: assinatura, semSinalMin: minutos, ...resto } = cru
  const [doChecklist, daOcorrencia, daAssinatura] = [checklist, ocorrencia, assinatura].map(comoMapa) as [
    Record<string, unknown>,
    Record<string, unknown>,
    Record<string, unknown>,
  ]
  const modeloId = texto(doChecklist.modeloId, 80)
  // Negative or missing minutes become 0, and 2.6 becomes 3. A 0, which 0.4 also rounds to, leaves
  // the key out of the result, since spreading 0 adds nothing.
  const semSinalMin = Math.max(0, Math.round(numero(minutos) ?? 0))
  const resposta = umDe(daOcorrencia.resposta, ['sim', 'nao'], null)
  // A checklist needs a modeloId, an occurrence a valid answer, and a signature a dataUrl that is
  // a string. The checklist keeps its unknown fields, while the occurrence and the signature are
  // rebuilt from the listed ones only.
  return {
    ...resto,
    postoId: texto(cru.postoId, 80),
    chegadaEm: instante(cru.chegadaEm),
    saidaEm: instante(cru.saidaEm),
    obrigacoes: comoLista(cru.obrigacoes).map(lerObrigacao),
    resumo: texto(cru.resumo, 5_000),
    observacoes: comoLista(cru.observacoes)
      .map(comoMapa)
      .map(achado => ({
        ...achado,
        texto: texto(achado.texto, 2_000),
        fotoUrl: textoOuNulo(achado.fotoUrl, 500),
        fotos: textos(achado.fotos),
        em: texto(achado.em, 40),
      })),
    ...(semSinalMin && { semSinalMin }),
    ...(modeloId && {
      checklist: {
        ...doChecklist,
        modeloId,
        nome: texto(doChecklist.nome, 200),
        execId: textoOuNulo(doChecklist.execId, 80),
        pct: numero(doChecklist.pct),
        naoConformes: numero(doChecklist.naoConformes) ?? 0,
        pontos: textos(doChecklist.pontos),
      },
    }),
    ...(resposta && { ocorrencia: { resposta, em: texto(daOcorrencia.em, 40) } }),
    ...(typeof daAssinatura.dataUrl === 'string' && {
      assinaturaResponsavel: {
        nome: texto(daAssinatura.nome, 200),
        cargo: textoOuNulo(daAssinatura.cargo, 200),
        dataUrl: daAssinatura.dataUrl,
        em: texto(daAssinatura.em, 40),
      },
    }),
  }
}

/**
 * A status outside this list reads as 'em_andamento', so a new one must be added here or its
 * executions will appear to be still running.
 */
const STATUS = ['em_andamento', 'aguardando_aprovacao', 'concluida', 'encerrada_justificada'] as const

/** Um registro estragado ainda dá uma execução que se mostra. */
export function lerExecucaoVisita(valor: unknown, id = ''): ExecucaoVisita {
  const cru = comoMapa(valor)
  // The cast only satisfies the compiler: fields not overwritten below pass through unchecked.
  // Trail points are filtered, not converted, so those kept retain their extra fields.
  return {
    ...(cru as Partial<ExecucaoVisita>),
    id: texto(cru.id, 80) || id,
    rotaId: texto(cru.rotaId, 80),
    rotaNome: textoOuNulo(cru.rotaNome, 200),
    supervisorId: texto(cru.supervisorId, 80),
    supervisorNome: texto(cru.supervisorNome, 200),
    data: texto(cru.data, 10),
    iniciadaEm: texto(cru.iniciadaEm, 40),
    finalizadaEm: instante(cru.finalizadaEm),
    visitas: comoLista(cru.visitas).map(lerVisita),
    permanenciaMinMin: lerPermanencia(cru),
    trilha: comoLista(cru.trilha)
      .map(comoMapa)
      .filter(({ lat, lng, em }) => numero(lat) !== null && numero(lng) !== null && ehInstanteValido(em)) as never,
    status: umDe(cru.status, STATUS, 'em_andamento'),
    clientesIds: textos(cru.clientesIds),
    postosIds: textos(cru.postosIds),
  }
}
