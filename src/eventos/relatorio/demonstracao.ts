/*
 * Builds sample reports for the demonstration out of the events, presences and occurrences that
 * other parts have already generated. Each chosen night gets a situation by its position, and
 * relatorioDeExemplo walks the report through filling, closing, delivery, reopening and
 * correction, stopping at that situation. The transitions use the same functions of ./relatorio
 * that close and correct a report, so the order of the steps matters: each one starts from the
 * content left by the one before. The result is a flat list of documents: reports, photos and
 * frozen versions.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { assinaturaDeExemplo, fotoDeExemplo } from '@/data/demonstracao/foto'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { instanteDaHora } from '../noite/horasDaNoite'
import type { Evento } from '../tipos'
import type {
  ConteudoDoRelatorio,
  FotoDoRelatorio,
  OcorrenciaDoEvento,
  PresencaDeEvento,
  VersaoCongeladaDoRelatorio,
} from '../tiposDaNoite'
import { contarPorFuncao, presencasNoRelatorio } from './presencasNoRelatorio'
import { concluirCorrecao, fecharRelatorio, type Resultado, reabrirParaCorrecao, relatorioPadrao } from './relatorio'

const QUANTAS_NOITES = 12
const COORDENADORA = 'Célia Prado'

/** Da noite mais nova para a mais velha; a última ainda não tem relatório, e as que faltam aqui estão fechadas. */
const SITUACOES = [null, 'rascunho', 'gerado', 'corrigindo', 'corrigido'] as const

/**
 * Applies a transition's patch over the content; a refused transition leaves the content as it
 * was, without raising an error.
 */
const comPatch = (f: ConteudoDoRelatorio, resultado: Resultado): ConteudoDoRelatorio =>
  resultado.ok ? { ...f, ...resultado.patch } : f

/**
 * Fills in a complete, signed report. The draw is seeded with the event id, so each night has its
 * own figures, and the audience is a round hundred: a draw of 12 gives 1200.
 */
function preenchido(evento: Evento, presencas: readonly PresencaDeEvento[], em: string): ConteudoDoRelatorio {
  const sorteio = criarSorteio(`relatório ${evento.id}`)
  return {
    ...relatorioPadrao(evento.id, evento.clienteId),
    publicoAproximado: sorteio.inteiro(4, 20) * 100,
    equipamentos: [
      { item: 'Rádio comunicador', quantidade: sorteio.inteiro(4, 10) },
      { item: 'Detector de metais', quantidade: 2 },
    ],
    houveFurto: false,
    houveAchados: true,
    achados: [
      {
        id: 'achado-1',
        descricao: 'Carteira preta com documentos',
        entregueA: 'Rita Lopes, gerente',
        entregueAs: '05:20',
        devolvidoA: null,
        confirmado: true,
      },
    ],
    encerramento: { gerenciaEncerrouAs: '05:00', varreduraAs: '05:30', texto: '' },
    coordenacao: { operacional: COORDENADORA, geral: 'Operação', administrativo: '' },
    efetivoConfirmado: { resumo: contarPorFuncao(presencasNoRelatorio(evento, presencas)), por: COORDENADORA },
    assinatura: {
      nome: COORDENADORA,
      cargo: 'Coordenadora de eventos',
      em,
      rubricaDataUrl: assinaturaDeExemplo(evento.id),
    },
  }
}

/**
 * Returns the documents of one night, or none for a null situation. Each early return below is a
 * stopping point, and what comes after it builds on the values before it.
 */
function relatorioDeExemplo(
  evento: Evento,
  situacao: (typeof SITUACOES)[number] | 'fechado',
  presencas: readonly PresencaDeEvento[],
  ocorrencias: readonly OcorrenciaDoEvento[],
): DocumentoDeExemplo[] {
  const { id: eventoId, localId, clienteId, data } = evento
  if (!situacao) return []
  // Hours are placed on the day after the event's date, as the night ends in the morning: '05:40'
  // for 2026-03-20 is taken on 2026-03-21.
  const as = (hora: string) => paraISO(instanteDaHora(somarDias(data, 1), hora)!)
  const daNoite = { eventoId, localId, clienteId }
  // The event id is part of the photo id, so the two sections of one night do not collide with
  // those of another.
  const fotos = (['equipe', 'evento'] as const).map(
    (secao): FotoDoRelatorio => ({
      ...daNoite,
      id: `foto-${secao}-${eventoId}`,
      secao,
      refId: null,
      dataUrl: `data:image/png;base64,${Buffer.from(fotoDeExemplo(`${secao} ${eventoId}`)).toString('base64')}`,
      legenda: null,
      em: as('05:35'),
      porNome: COORDENADORA,
    }),
  )
  const fotoIds = fotos.map(({ id }) => id)
  // Freezes the content with the photos, occurrences and presences of that moment. The document id
  // is built from the version, as in n1_v1, so the content passed in must already have its versao
  // set.
  const congelar = (fechamento: ConteudoDoRelatorio, congeladaEm: string) =>
    documento('eventos_fechamento_versoes', {
      ...daNoite,
      id: `${eventoId}_v${fechamento.versao}`,
      versao: fechamento.versao!,
      congeladaEm,
      congeladaPor: COORDENADORA,
      congeladaPorId: null,
      motivoDaCorrecao: null,
      fechamento,
      fotoIds,
      ocorrenciaIds: ocorrencias.map(({ id }) => id),
      presencas: presencasNoRelatorio(evento, presencas),
    } satisfies VersaoCongeladaDoRelatorio)
  // Puts the event's id, place and date over the content; the list of nights finds a report by
  // that id.
  const relatorio = (f: ConteudoDoRelatorio) => documento('eventos_fechamentos', { ...f, id: eventoId, localId, data })

  const por = COORDENADORA
  const inteiro = preenchido(evento, presencas, as('05:40'))
  const comFotos = fotos.map(foto => documento('eventos_fechamento_fotos', foto))
  // A draft is shown half done: unsigned, with the theft question unanswered and just the first
  // photo.
  if (situacao === 'rascunho') return [relatorio({ ...inteiro, assinatura: null, houveFurto: null }), comFotos[0]!]
  if (situacao === 'gerado')
    return [relatorio({ ...inteiro, status: 'gerado', geradoEm: as('05:45'), geradoPor: por }), ...comFotos]

  // Closing comes before delivery. The delivery fields go into a separate object, so the version
  // frozen below from fechado does not carry them.
  const fechado = comPatch(inteiro, fecharRelatorio(inteiro, { bloqueiam: [], por, agora: as('05:50') }))
  const entregue: ConteudoDoRelatorio = {
    ...fechado,
    enviadoVia: 'link',
    enviadoEm: as('05:55'),
    enviadoPor: por,
    tokenCriadoEm: as('05:55'),
  }
  const comUma = [...comFotos, congelar(fechado, as('05:50'))]
  if (situacao === 'fechado') return [relatorio(entregue), ...comUma]

  const motivo = 'A casa informou o público pela bilheteria.'
  // The audience is raised after reopening, which gives the correction a real difference: 1200
  // becomes 1450.
  const emCorrecao = {
    ...comPatch(entregue, reabrirParaCorrecao(entregue, { motivo, por, agora: as('14:10') })),
    publicoAproximado: (fechado.publicoAproximado ?? 0) + 250,
  }
  if (situacao === 'corrigindo') return [relatorio(emCorrecao), ...comUma]
  // Compares against fechado, the content that was frozen, and not against the reopened one. The
  // same photo ids go on both sides because the photos were not touched.
  const corrigido = comPatch(
    emCorrecao,
    concluirCorrecao(emCorrecao, fechado, { antes: fotoIds, depois: fotoIds }, as('14:20')),
  )
  return [relatorio(corrigido), ...comUma, congelar(corrigido, as('14:20'))]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['eventos', 'eventos/noite'],
  // Needs the events and their presences and occurrences to be in the collection already, hence
  // depoisDe above.
  gerar(hoje: Dia, acervo) {
    const presencas = acervo<PresencaDeEvento>('eventos_presencas')
    const ocorrencias = acervo<OcorrenciaDoEvento>('eventos_ocorrencias')
    const da = <T extends { eventoId: string }>(lista: readonly T[], id: string) =>
      lista.filter(({ eventoId }) => eventoId === id)
    // Takes ended nights before today, newest first. Position 0 has a null situation and yields no
    // documents, positions 1 to 4 follow SITUACOES, and 5 to 11 are closed. The in test looks at
    // the position and not the value, so the null of the first night is not mistaken for a missing
    // entry.
    return acervo<Evento>('eventos')
      .filter(({ encerradoEm, data }) => encerradoEm && data < hoje)
      .sort((a, b) => b.data.localeCompare(a.data))
      .slice(0, QUANTAS_NOITES)
      .flatMap((evento, i) =>
        relatorioDeExemplo(
          evento,
          i in SITUACOES ? SITUACOES[i]! : 'fechado',
          da(presencas, evento.id),
          da(ocorrencias, evento.id),
        ),
      )
  },
}
