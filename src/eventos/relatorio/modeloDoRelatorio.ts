/*
 * Turns the records of one night into a single object holding what the printed report says, with
 * wording, order and numbering already settled. montarModeloDoRelatorio sorts the photos, fills
 * template phrases where nobody typed a text, groups the occurrences and ties photos to their
 * section or item. The texts it yields are not HTML yet, so whoever renders them has to escape
 * them. Chapter numbers 3, 4, 6, 7 and 8 are written into the items here and must agree with the
 * headings on the paper.
 */
import { diaDaSemana } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { DIAS_POR_EXTENSO, dataHoraInteira, diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { agruparOcorrencias, type GrupoDeOcorrencias } from '../ocorrencias/agruparOcorrencias'
import { tipoDeOcorrencia } from '../ocorrencias/tiposDeOcorrencia'
import { preencherTexto } from '../textos/preencherTexto'
import {
  type ChaveDaFrase,
  frasesDoRelatorio,
  TRATAMENTO_DE_OUTRO_RISCO,
  tratamentosDoRelatorio,
} from '../textos/textosDoRelatorio'
import type { ConteudoDoRelatorio, FotoDoRelatorio, OcorrenciaDoEvento, PresencaNoRelatorio } from '../tiposDaNoite'
import { contarPorFuncao, quantosPorFuncao } from './presencasNoRelatorio'
import { RISCOS_PADRAO, trilhaDoRelatorio } from './relatorio'

export interface TextosDoRelatorio {
  frases: Record<ChaveDaFrase, string>
  tratamentos: Record<string, string>
}

export const TEXTOS_PADRAO: TextosDoRelatorio = {
  frases: frasesDoRelatorio(null),
  tratamentos: tratamentosDoRelatorio(null),
}

export interface EventoNoRelatorio {
  nome: string
  localNome: string
  localEndereco: string | null
  data: string
  horaInicio: string
}

export interface PedidoDoModelo {
  evento: EventoNoRelatorio
  presencas: readonly PresencaNoRelatorio[]
  /** As que só se souberam depois de esta versão se fechar. */
  chegaramDepois?: readonly PresencaNoRelatorio[]
  fechamento: ConteudoDoRelatorio
  ocorrencias: readonly OcorrenciaDoEvento[]
  fotos: readonly FotoDoRelatorio[]
  nomeEmpresa: string
  /**
   * The model fills the phrases for chapters 5 and 9, while the paper takes its own `textos` for
   * the fallbacks and the footer. Custom texts therefore have to be given to both steps, or one
   * document mixes two wordings.
   */
  textos?: TextosDoRelatorio
}

/**
 * Compares `em` as text, which follows the clock only while the stamps share one format and
 * offset. An item without a time sorts first, and toSorted leaves the caller's list in its order.
 */
const porHora = <T extends { em: string }>(lista: readonly T[]): T[] =>
  lista.toSorted((a, b) => (a.em ?? '').localeCompare(b.em ?? ''))

/**
 * The number comes from the position alone: the second item of chapter 6 is "6.2". Anything to be
 * left out must be filtered before this step, or the sequence would show a gap.
 */
const numerados = <T extends object>(capitulo: number, lista: readonly T[]): (T & { numero: string })[] =>
  lista.map((item, i) => ({ ...item, numero: `${capitulo}.${i + 1}` }))

/**
 * Null for an ordinary record. Author and time are each optional, so the sentence still reads well
 * with one or both absent.
 */
function registroPosterior({ acrescentadaDepois, autorNome, registradaEm }: OcorrenciaDoEvento): string | null {
  if (!acrescentadaDepois) return null
  const quando = registradaEm ? ` em ${dataHoraInteira(registradaEm)}` : ''
  return `Registro acrescentado após o evento${autorNome ? ` por ${autorNome}` : ''}${quando}.`
}

const ocorrenciaNoPapel =
  ({ ocorrenciasRevisadas, ocorrenciasTipo }: ConteudoDoRelatorio) =>
  ({ ocorrencia, retificacoes }: GrupoDeOcorrencias) => {
    const { id, texto, autorNome, foto } = ocorrencia
    // The type written on the occurrence wins over the one given while closing the report. If
    // neither leads to a known type, the paper says "Não classificada" and the item is not marked
    // as grave.
    const tipo = tipoDeOcorrencia(ocorrencia.tipo || ocorrenciasTipo[id])
    // A revised wording takes the place of the text, and the first wording moves to `original` so
    // that both get printed. A revision made only of spaces counts as none: the text stays and
    // `original` is null.
    const revisado = ocorrenciasRevisadas[id]?.texto.trim()
    return {
      hora: horaDoInstante(ocorrencia.em),
      tipo: tipo?.rotulo ?? 'Não classificada',
      grave: tipo?.grave ?? false,
      texto: revisado || texto,
      original: revisado ? texto : null,
      autorNome,
      foto,
      retificacoes: retificacoes.map(r => ({
        texto: r.texto,
        autorNome: r.autorNome || null,
        em: horaDoInstante(r.em),
      })),
      acrescentoDepois: registroPosterior(ocorrencia),
    }
  }

/** Sem uma escolhida à mão, a capa é a do evento em andamento, ou a da equipe. */
function capaDe({ fotoCapaId }: ConteudoDoRelatorio, fotos: readonly FotoDoRelatorio[]): FotoDoRelatorio | null {
  const primeira = (secao: FotoDoRelatorio['secao']) => fotos.find(foto => foto.secao === secao)
  // A chosen id that no longer matches any photo falls through to the same defaults. The list
  // arrives sorted by hour, so the first photo of a section is its earliest.
  return fotos.find(({ id }) => id === fotoCapaId) ?? primeira('evento') ?? primeira('equipe') ?? null
}

/** Tudo o que o papel diz, na ordem e com os números em que sai. */
export function montarModeloDoRelatorio({
  evento,
  presencas,
  chegaramDepois = [],
  fechamento: f,
  ocorrencias,
  fotos: soltas,
  nomeEmpresa,
  textos = TEXTOS_PADRAO,
}: PedidoDoModelo) {
  const { localNome, data, horaInicio } = evento
  const { frases, tratamentos } = textos
  const fotos = porHora(soltas)
  // Without `refId` the whole section comes back; with it, only the photos tied to that one item.
  const fotosDa = (secao: FotoDoRelatorio['secao'], refId?: string) =>
    fotos.filter(foto => foto.secao === secao && (refId === undefined || foto.refId === refId))
  // Chapters 3 and 4 are both numbered from this list, so 3.2 and 4.2 speak of the same risk.
  const riscos = f.riscos.length ? f.riscos : [...RISCOS_PADRAO]

  // The briefing hour beats the start of the event. With neither, `as_hora` stays empty instead of
  // becoming "às" with no hour after it.
  const hora = f.dinamica.briefingAs || horaInicio
  const daDinamica = { empresa: nomeEmpresa, casa: localNome, as_hora: hora && `às ${hora} horas` }
  // A typed text replaces the generated one entirely. Otherwise the briefing phrase comes first
  // and the restroom one joins it only if that round was ticked; flatMap drops whatever is false
  // or empty before the join.
  const dinamica =
    f.dinamica.texto.trim() ||
    [frases.dinamicaBriefing, f.dinamica.rondaBanheiros && frases.dinamicaRondaBanheiros]
      .flatMap(frase => (frase ? preencherTexto(frase, daDinamica) : []))
      .join(' ')
  const { gerenciaEncerrouAs, varreduraAs, texto: doEncerramento } = f.encerramento
  // Each of the first two paragraphs depends on its hour having been filled in, and the typed text
  // comes last. An empty list is a valid result: the paper then prints its own phrase for a
  // missing closing.
  const encerramento = [
    gerenciaEncerrouAs && preencherTexto(frases.encerramentoGerencia, { hora: gerenciaEncerrouAs, casa: localNome }),
    varreduraAs && preencherTexto(frases.encerramentoVarredura, { hora: varreduraAs, casa: localNome }),
    doEncerramento.trim(),
  ].filter(paragrafo => !!paragrafo) as string[]

  // Zero people in `publico` is an answer and gets printed as a quantity; only null reads "Não
  // informado". `totalPessoas` leaves out those in `chegaramDepois`, who are listed apart. Orphan
  // groups leave before the numbering, and a risk with no treatment of its own takes the general
  // text.
  return {
    titulo: `Relatório de evento — ${localNome}`,
    evento: {
      nome: evento.nome.trim() || localNome,
      localNome,
      endereco: evento.localEndereco || null,
      data,
      dataBr: diaBr(data),
      diaDaSemana: DIAS_POR_EXTENSO[diaDaSemana(data)] ?? '',
      inicio: horaInicio || null,
      publico:
        f.publicoAproximado === null ? 'Não informado' : quantidadeComNome(f.publicoAproximado, 'pessoa', 'pessoas'),
    },
    recursos: {
      porFuncao: contarPorFuncao(presencas),
      aParte: presencas.flatMap(({ funcao, aParte }) => (aParte ? { funcao, ...aParte } : [])),
      chegaramDepois: quantosPorFuncao(contarPorFuncao(chegaramDepois)),
      equipamentos: f.equipamentos.filter(({ item }) => item.trim()),
    },
    riscos,
    riscosNumerados: riscos.map((nome, i) => ({ numero: `3.${i + 1}`, nome })),
    tratamentos: riscos.map((risco, i) => ({
      risco,
      numero: `4.${i + 1}`,
      texto: tratamentos[risco] ?? TRATAMENTO_DE_OUTRO_RISCO,
    })),
    dinamica,
    ocorrencias: numerados(
      6,
      agruparOcorrencias(ocorrencias)
        .filter(({ orfa }) => !orfa)
        .map(ocorrenciaNoPapel(f)),
    ),
    houveFurto: f.houveFurto,
    houveAchados: f.houveAchados,
    achados: numerados(7, f.achados).map(achado => ({ ...achado, fotos: fotosDa('achado', achado.id) })),
    apreensoes: numerados(8, f.apreensoes).map(item => ({ ...item, fotos: fotosDa('apreensao', item.id) })),
    encerramento,
    fotoCapa: capaDe(f, fotos),
    fotosEquipe: fotosDa('equipe'),
    fotosEvento: fotosDa('evento'),
    fotosEncerramento: fotosDa('encerramento'),
    coordenacao: [
      { rotulo: 'Coordenação operacional', nome: f.coordenacao.operacional.trim() },
      { rotulo: 'Coordenação geral', nome: f.coordenacao.geral.trim() },
      { rotulo: 'Administrativo', nome: f.coordenacao.administrativo.trim() },
    ].filter(({ nome }) => nome),
    assinatura: f.assinatura,
    efetivoConfirmado: f.efetivoConfirmado,
    totalPessoas: presencas.length,
    versao: f.versao ?? 1,
    trilha: trilhaDoRelatorio(f),
  }
}

/**
 * Taken from the return value, so a field added or renamed there shows up at once in the type
 * checks of the functions that draw the paper.
 */
export type ModeloDoRelatorioDaNoite = ReturnType<typeof montarModeloDoRelatorio>
