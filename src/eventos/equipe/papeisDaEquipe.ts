/*
 * Builds three printable papers about one event's team, each returned as a single string by
 * montarPapel: the list handed to the house, the internal situation of the team, and the check of
 * who is in the house. The first two start from the event and its presences, while the third
 * receives its lines ready. People become raw HTML table rows, rows are grouped into sections by
 * function or situation, and the sections follow the highlight boxes in the body. Names, functions
 * and CPFs are escaped with e before they enter a row. The phase of the night picks the columns,
 * boxes and notes of the first two papers.
 */
import type { Prestador } from '@/cadastro/prestador'
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmMs, diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr, diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import {
  type ColunaDoPapel,
  colunaADireita,
  type DestaqueDoPapel,
  dataDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml as e } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { compararTexto } from '@/data/texto/basico'
import { mascaraCpf } from '@/data/texto/documento'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import { equipeQueConta } from '../noite/contasDaNoite'
import { valor } from '../noite/valores'
import { ressalvaDoReconhecimento, semOReconhecimento } from '../semOReconhecimento'
import type { Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { estaNaCasa, gruposDaCasaPorFuncao, type LinhaDaCasa, resumoDaCasa } from './quemEstaNaCasa'
import {
  CORES_DA_SITUACAO,
  detalheDaSituacao,
  faseDaNoite,
  presencasDaNoite,
  respostaDoConvite,
  type SituacaoNaCasa,
  situacaoDaEquipe,
  umaVezCada,
} from './situacaoDaEquipe'

interface Cabecalho {
  layout: Pick<IdentidadeVisual, 'nomeExibicao' | 'corPrimaria' | 'logoDataUrl' | 'slogan'>
  empresa: Pick<Empresa, 'nome' | 'cnpj' | 'endereco'> | null
}

export interface PedidoDoPapelDaEquipe extends Cabecalho {
  evento: Evento
  prestadores: readonly Pick<Prestador, 'id' | 'cpf'>[]
  /**
   * Presences of other events may come mixed in: presencasDaNoite keeps those whose eventoId
   * matches this event.
   */
  presencas: readonly PresencaDeEvento[]
  /**
   * Compared with the event's date to choose the phase, so a night that crosses midnight depends
   * on the day passed here.
   */
  hojeISO: Dia
}

export interface PedidoDaConferencia extends Cabecalho {
  evento: Evento
  /** A casa inteira. */
  todas: readonly LinhaDaCasa[]
  /** As que a tela mostra. */
  linhas: readonly LinhaDaCasa[]
  /** O filtro, em palavras. */
  recorte: string
  /**
   * Instant in milliseconds; when left out, the moment of the call is used.
   */
  agora?: number
}

/**
 * Uses || and not ??, so an empty string falls through to the next choice just like null. The line
 * under the name joins CNPJ and address with a line break; with one of them missing it shows just
 * the other, and the slogan appears only when both are missing.
 */
const marcaDe = ({ layout, empresa }: Cabecalho): MarcaDoPapel => ({
  empresa: empresa?.nome || layout.nomeExibicao || 'Equipe de eventos',
  cor: layout.corPrimaria,
  logoDataUrl: layout.logoDataUrl,
  sublinha:
    [empresa?.cnpj && `CNPJ ${empresa.cnpj}`, empresa?.endereco].filter(Boolean).join('\n') ||
    layout.slogan ||
    'Equipe especializada para eventos',
})

/** Da noite e da madrugada seguinte basta a hora; uma resposta dada dias antes diz também o dia. */
const horaNaNoite =
  ({ data }: Pick<Evento, 'data'>) =>
  (instante: string): string => {
    // Both the day and the hour are computed from the instant, because an early morning hour
    // belongs to the next calendar day. For an event on the 10th, answers from the 10th and 11th
    // show only the hour, and one from the 8th shows day and hour.
    const dia = diaNoFuso(instante)
    const hora = horaDoInstante(instante)
    return dia === data || dia === somarDias(data, 1) ? hora : `${diaEMes(dia)} ${hora}`
  }

/**
 * Without an end time the start stands alone; an end without a start is not shown.
 */
const horarioDe = ({ horaInicio, horaFim }: Pick<Evento, 'horaInicio' | 'horaFim'>): string =>
  horaInicio && horaFim ? `${horaInicio} às ${horaFim}` : horaInicio

const caixaDoLocal = ({ localNome, nome }: Evento): DestaqueDoPapel => ({
  rotulo: 'Local',
  valor: localNome || '—',
  apoio: nome,
})
const caixaDaData = (evento: Evento): DestaqueDoPapel => ({
  rotulo: 'Data',
  valor: dataDoPapel(evento.data),
  apoio: horarioDe(evento),
})

const centro = (cabecalho: string, largura?: string): ColunaDoPapel => ({ cabecalho, alinhamento: 'centro', largura })
const NUMERO = centro('#', '26px')
const NOME = { cabecalho: 'Nome' }
const CPF = { cabecalho: 'CPF' }

/**
 * The text is escaped but the colour goes straight into the style attribute, so pass only fixed
 * colours. The leading space separates the mark from the name before it.
 */
const marcador = (texto: string, cor: string): string =>
  ` <small style="color:${cor};font-weight:700">${e(texto)}</small>`

// A equipe que se entrega à casa

export interface PessoaDaLista {
  nome: string
  funcao: string
  /** Mascarado. */
  cpf: string
  /**
   * Null when there is no confirmed answer with a recorded time, and for whoever was taken from
   * the presences alone.
   */
  confirmouEm: string | null
  entradaEm: string | null
  saidaEm: string | null
  /**
   * True only while saidaEm is null: a recorded exit time takes precedence over the justification.
   */
  saidaJustificada: boolean
}

/** Antes do fim da noite, quem confirmou; depois dele, quem passou pela porta. */
export function equipeDaLista(
  evento: Pick<Evento, 'id' | 'data' | 'escalados' | 'vagas'>,
  presencas: readonly PresencaDeEvento[],
  hojeISO: Dia,
  cpfDoPrestador: (prestadorId: string) => string | null | undefined,
) {
  // Folds 'hoje' into 'antes': while the night is still running the paper remains a preview of the
  // team.
  const fase: 'antes' | 'depois' = faseDaNoite(evento, hojeISO) === 'depois' ? 'depois' : 'antes'
  const vieram = presencasDaNoite(evento, presencas)
  // Accepts undefined so that someone confirmed who has not arrived gets the same three fields,
  // with null times and false.
  const daPorta = (p: PresencaDeEvento | undefined) => ({
    entradaEm: p?.entradaEm ?? null,
    saidaEm: p?.saidaEm ?? null,
    saidaJustificada: !p?.saidaEm && !!p?.saidaJustificada,
  })
  // The CPF recorded with the presence wins over the one in the person's record. Masking happens
  // here, so the full number does not reach the returned list.
  const cpfDe = (prestadorId: string, p: PresencaDeEvento | undefined) =>
    mascaraCpf(p?.cpf || cpfDoPrestador(prestadorId))
  const quemVeio = (p: PresencaDeEvento): PessoaDaLista => ({
    nome: p.prestadorNome?.trim() || 'Prestador',
    funcao: p.funcao?.trim() || 'Equipe',
    cpf: cpfDe(p.prestadorId, p),
    confirmouEm: null,
    ...daPorta(p),
  })
  // After the night the scale is set aside and the list comes entirely from the presences, so a
  // confirmed person who did not come is left out. umaVezCada removes repeated people, who would
  // otherwise be counted and printed twice.
  const equipe = fase === 'depois' ? [] : umaVezCada(equipeQueConta(evento))
  // A check-in counts as much as a confirmation: someone who never answered the invitation but is
  // already at the event stays in the list.
  const confirmados = equipe.filter(
    escalado => respostaDoConvite(escalado) === 'confirmado' || vieram.has(escalado.prestadorId),
  )
  // Holds who already has a line, so the presences added below bring only the people still
  // missing. After the night it is empty and every presence of this event passes.
  const listados = new Set(confirmados.map(({ prestadorId }) => prestadorId))
  const pessoas = [
    ...confirmados.map((escalado): PessoaDaLista => {
      // The function recorded at the door is preferred to the one in the scale, because the person
      // may have worked in another one; the name follows the opposite order.
      const presenca = vieram.get(escalado.prestadorId)
      return {
        nome: escalado.nome?.trim() || presenca?.prestadorNome?.trim() || 'Prestador',
        funcao: presenca?.funcao?.trim() || escalado.funcao?.trim() || 'Equipe',
        cpf: cpfDe(escalado.prestadorId, presenca),
        confirmouEm: (respostaDoConvite(escalado) === 'confirmado' && escalado.respondidoEm) || null,
        ...daPorta(presenca),
      }
    }),
    ...[...vieram.values()].filter(({ prestadorId }) => !listados.has(prestadorId)).map(quemVeio),
  ]

  // Uses the same trimming and the same 'Equipe' fallback as the people's functions. Without that
  // match, vacancies and people of one function would land in two separate sections.
  const vagas = agruparPor(evento.vagas ?? [], ({ funcao }) => funcao?.trim() || 'Equipe')
  const porFuncao = agruparPor(pessoas, ({ funcao }) => funcao)
  // Adds up repeated vacancies of one function and treats a negative quantity as zero: 3, 2 and -1
  // give 5.
  const contratadoEm = (funcao: string) =>
    somaDe(vagas.get(funcao) ?? [], ({ quantidade }) => Math.max(0, valor(quantidade)))
  const contratado = somaDe([...vagas.keys()], contratadoEm)
  // The total is what was contracted, and only becomes the number of people when no vacancy is
  // declared: 10 contracted with 7 listed gives 10, while 0 contracted with 7 listed gives 7. The
  // functions are the union of both sides, so one with vacancies and nobody listed still appears
  // with naEquipe 0, and one without vacancies appears with contratado 0.
  return {
    fase,
    contratado,
    totalDaEquipe: contratado || pessoas.length,
    porFuncao: [...new Set([...vagas.keys(), ...porFuncao.keys()])].sort(compararTexto).map(funcao => ({
      funcao,
      contratado: contratadoEm(funcao),
      naEquipe: porFuncao.get(funcao)?.length ?? 0,
    })),
    pessoas,
  }
}

/**
 * Shows the exit time if there is one, then the justification, and a dash when neither exists.
 */
const saidaNoPapel = ({ saidaEm, saidaJustificada }: PessoaDaLista, hora: (instante: string) => string): string =>
  saidaEm ? hora(saidaEm) : saidaJustificada ? 'saída justificada' : '—'

/**
 * Each presence passes through semOReconhecimento, and the results decide the reservation added
 * after the mention of facial recognition.
 */
const notaDeQuemTrabalhou = (vieram: readonly PresencaDeEvento[]): string =>
  `Lista de quem <b>trabalhou</b> neste evento, pelo registro de <b>check-in e check-out no local</b> (reconhecimento facial com GPS${ressalvaDoReconhecimento(vieram.map(semOReconhecimento))}).`
const NOTA_DA_PREVIA =
  'Esta é a equipe <b>confirmada</b> até o momento da emissão — pode mudar até a hora do evento. Na entrada, a presença é registrada por <b>reconhecimento facial no local</b>, com GPS: esta lista é a prévia da equipe, <b>não o comprovante de quem trabalhou</b>.'

/** A lista que se entrega à casa, com os CPFs mascarados. */
export function papelDaEquipe(pedido: PedidoDoPapelDaEquipe): string {
  const { evento, presencas, hojeISO } = pedido
  // Serves only to find a CPF when the presence does not carry one.
  const fichas = mapaPorId(pedido.prestadores)
  const lista = equipeDaLista(evento, presencas, hojeISO, id => fichas.get(id)?.cpf)
  const { pessoas, porFuncao, totalDaEquipe } = lista
  const passou = lista.fase === 'depois'
  const hora = horaNaNoite(evento)
  // Shared by all the sections, so numbering runs on from one function to the next: functions with
  // 3 and 2 people give 1 to 5, and the last number equals the size of the list.
  let numero = 0

  // Each call advances numero, so it must run exactly once per person and in printing order.
  const linha = (pessoa: PessoaDaLista): string => {
    const { nome, cpf, confirmouEm, entradaEm } = pessoa
    const comeco = `<td class="cen">${++numero}</td><td><b>${e(nome)}</b>`
    // After the night the row has five cells, with entry and exit; before it, four. Change the
    // cells together with colunas below, or the values fall under the wrong heading.
    if (passou)
      return `<tr>${comeco}</td><td>${e(cpf)}</td><td class="cen">${entradaEm ? e(hora(entradaEm)) : '—'}</td><td class="cen">${e(saidaNoPapel(pessoa, hora))}</td></tr>`
    // The time of the confirmation comes first; whoever came without confirming shows the check-in
    // time instead, and a dash is left for a confirmation without a recorded time.
    const confirmou = confirmouEm ? hora(confirmouEm) : entradaEm ? `check-in ${hora(entradaEm)}` : '—'
    return `<tr>${comeco}${entradaEm ? marcador('check-in feito', '#059669') : ''}</td><td>${e(cpf)}</td><td class="dir">${e(confirmou)}</td></tr>`
  }
  const colunas = passou
    ? [NUMERO, NOME, CPF, centro('Check-in'), centro('Check-out')]
    : [NUMERO, NOME, CPF, colunaADireita('Confirmou')]
  // Filtering by equal funcao finds everybody because porFuncao was grouped from these same
  // strings. With 4 contracted and 3 listed the title says "3 de 4 contratado(s)"; without
  // vacancies it only counts people. An empty function gets a note in place of a table.
  const secoes = porFuncao.map(({ funcao, contratado, naEquipe }) =>
    secaoDoPapel(
      contratado ? `${funcao} — ${naEquipe} de ${contratado} contratado(s)` : `${funcao} — ${naEquipe} pessoa(s)`,
      naEquipe
        ? tabelaDoPapel(colunas, pessoas.filter(p => p.funcao === funcao).map(linha))
        : notaDoPapel('Ninguém nesta função na lista até a emissão.'),
    ),
  )
  const titulo = passou ? 'Equipe que trabalhou' : 'Equipe confirmada'
  // The density counts two extra lines per section, for the space its title and heading take: 20
  // people in 3 functions count as 26.
  return montarPapel({
    relatorio: 'lista-confirmados',
    marca: marcaDe(pedido),
    titulo,
    identificacao: dataDoPapel(evento.data),
    selo: { texto: `Equipe: ${totalDaEquipe} pessoa(s)` },
    corpo: [
      destaquesDoPapel([
        caixaDoLocal(evento),
        caixaDaData(evento),
        { rotulo: 'Equipe', valor: `${totalDaEquipe} pessoa(s)` },
        passou
          ? { rotulo: 'Trabalharam', valor: `${pessoas.length} pessoa(s)`, apoio: 'com check-in no local' }
          : { rotulo: 'Apresentar-se', valor: evento.horaChegada || '—', apoio: 'horário da equipe' },
      ]),
      ...(secoes.length ? secoes : [notaDoPapel('Ninguém na lista até a emissão.')]),
      passou
        ? notaDoPapel(notaDeQuemTrabalhou([...presencasDaNoite(evento, presencas).values()]), 'ok')
        : notaDoPapel(NOTA_DA_PREVIA, 'atencao'),
    ].join(''),
    densidade: densidadePelasLinhas(pessoas.length + 2 * porFuncao.length),
    rodape: `Emitido em ${dataHoraBr(agoraEmMs())}. O CPF sai mascarado de propósito: confere na portaria sem expor a ficha do prestador (LGPD).`,
    tituloJanela: `${titulo} — ${evento.localNome} — ${diaBr(evento.data)}`,
  })
}

// A situação de cada um, para a coordenação

const NOTAS_DA_SITUACAO = {
  depois:
    '"Trabalhou" é quem tem <b>check-in registrado</b> neste evento (rosto na porta, CPF com foto, ou lançamento da coordenação — a linha diz qual). Quem confirmou e não tem check-in está em "<b>Confirmaram e não vieram</b>". As tentativas negadas na porta estão em Eventos → Equipe e porta → Tentativas.',
  hoje: 'A noite está em andamento: quem ainda não fez check-in <b>não é falta</b> até a noite acabar.',
  antes: 'Prévia da equipe — muda até a hora do evento.',
}

/**
 * Takes the whole result of situacaoDaEquipe, because the two layouts read different counts:
 * contagem after the night, respostas until then.
 */
function caixasDaSituacao(
  evento: Evento,
  { fase, contagem, respostas, vagas }: ReturnType<typeof situacaoDaEquipe>,
): DestaqueDoPapel[] {
  const { trabalhou, confirmou_nao_veio, nao_confirmou_nao_veio, recusou } = contagem
  // Once the night is over, the boxes follow what happened, so a person who confirmed falls under
  // worked or did not come.
  if (fase === 'depois')
    return [
      { rotulo: 'Trabalharam', valor: String(trabalhou), apoio: vagas > 0 ? `de ${vagas} vaga(s)` : null },
      { rotulo: 'Confirmaram e não vieram', valor: String(confirmou_nao_veio) },
      { rotulo: 'Não confirmaram e não vieram', valor: String(nao_confirmou_nao_veio) },
      { rotulo: 'Recusaram', valor: String(recusou) },
    ]
  // Counted by answer and not by situation: someone who confirmed and already checked in stays in
  // "Confirmaram". With 8 confirmed, 3 of them already in, the box still says 8, and today's
  // supporting text says that 3 checked in.
  return [
    {
      rotulo: 'Confirmaram',
      valor: `${respostas.confirmado}${vagas > 0 ? ` de ${vagas}` : ''}`,
      apoio: fase === 'hoje' ? `${trabalhou} já fizeram check-in` : null,
    },
    { rotulo: 'Ainda não confirmaram', valor: String(respostas.sem_resposta) },
    { rotulo: 'Recusaram', valor: String(respostas.recusou) },
    {
      rotulo: 'Data',
      valor: dataDoPapel(evento.data),
      apoio: evento.horaChegada && `apresentar-se ${evento.horaChegada}`,
    },
  ]
}

/** Diz também quem recusou e quem não veio: não se entrega à casa. */
export function papelDaSituacaoDaEquipe(pedido: PedidoDoPapelDaEquipe): string {
  const { evento, presencas, hojeISO } = pedido
  const situacao = situacaoDaEquipe(evento, presencas, hojeISO)
  const { fase, linhas, grupos } = situacao
  const fichas = mapaPorId(pedido.prestadores)
  // Needed only for the CPF of someone who came and has no record among the prestadores; the
  // situation lines do not carry it.
  const vieram = presencasDaNoite(evento, presencas)
  const hora = horaNaNoite(evento)
  const colunas = [NUMERO, NOME, CPF, { cabecalho: 'Função' }, { cabecalho: 'Situação' }]
  // Runs on through the groups, so the rows must be built in the order in which they are printed.
  let numero = 0
  const secoes = grupos.map(grupo => {
    const doGrupo = grupo.linhas.map(linha => {
      const { prestadorId, nome, funcao } = linha
      // Here the person's record comes first and the presence is the fallback, the reverse of
      // equipeDaLista.
      const cpf = mascaraCpf(fichas.get(prestadorId)?.cpf || vieram.get(prestadorId)?.cpf)
      return `<tr><td class="cen">${++numero}</td><td>${e(nome)}</td><td>${e(cpf)}</td><td>${e(funcao)}</td><td>${e(detalheDaSituacao(linha, hora))}</td></tr>`
    })
    const tabela = tabelaDoPapel(colunas, doGrupo)
    // The coloured border comes from the group's situation, which ties the table to
    // CORES_DA_SITUACAO.
    return secaoDoPapel(
      `${grupo.rotulo} — ${grupo.linhas.length}`,
      `<div style="border-left:1mm solid ${CORES_DA_SITUACAO[grupo.situacao]};padding-left:2mm">${tabela}</div>`,
    )
  })
  const { localNome, nome, data } = evento
  // Uses the same relatorio value as the list for the house, so what tells the two papers apart is
  // the title and the red selo for internal use.
  return montarPapel({
    relatorio: 'lista-confirmados',
    marca: marcaDe(pedido),
    titulo: 'Situação da equipe',
    identificacao: [localNome, nome, dataDoPapel(data)].filter(Boolean).join(' · '),
    selo: { texto: 'Uso interno — não entregar à casa', cor: '#dc2626' },
    corpo: [
      destaquesDoPapel(caixasDaSituacao(evento, situacao)),
      ...(secoes.length ? secoes : [notaDoPapel('Ninguém na escala ainda.')]),
      notaDoPapel(NOTAS_DA_SITUACAO[fase], 'atencao'),
    ].join(''),
    densidade: densidadePelasLinhas(linhas.length + 2 * grupos.length),
    rodape: `Emitido em ${dataHoraBr(agoraEmMs())}. Uso interno da coordenação: traz quem não confirmou e quem recusou, que não vão para a casa. CPF mascarado (LGPD).`,
    tituloJanela: `Situação da equipe — ${localNome} — ${diaBr(data)}`,
  })
}

// Quem está na casa

export const TEXTOS_DA_CASA: Readonly<Record<SituacaoNaCasa, string>> = {
  na_casa: 'Na casa',
  fora_da_escala: 'Na casa, fora da escala',
  nao_chegou: 'Não chegou',
  ja_saiu: 'Já saiu',
}
/**
 * Only the situations that call for attention have a colour; the others are printed as plain text.
 */
const CORES_DA_CASA: Partial<typeof TEXTOS_DA_CASA> = { nao_chegou: '#dc2626', fora_da_escala: '#b45309' }

function situacaoNaTabela(situacao: SituacaoNaCasa): string {
  const cor = CORES_DA_CASA[situacao]
  return cor ? `<b style="color:${cor}">${TEXTOS_DA_CASA[situacao]}</b>` : TEXTOS_DA_CASA[situacao]
}

/**
 * Works with two lists: todas feeds the figures about the house, and linhas, already filtered,
 * feeds the sections, the absentees and the closing total.
 */
export function papelDaConferenciaDaCasa(pedido: PedidoDaConferencia): string {
  const { evento, todas, linhas, recorte, agora = agoraEmMs() } = pedido
  // Counted over the whole house so that a filter does not lower it. With 30 people inside and
  // only the absentees on screen, the selo still says 30, while the closing total says 0.
  const naCasa = todas.filter(estaNaCasa).length
  // Taken from the filtered lines: with a single function chosen, the warning names only that
  // function's absentees.
  const faltam = linhas.filter(({ situacao }) => situacao === 'nao_chegou')
  const grupos = gruposDaCasaPorFuncao(linhas)
  const hora = horaNaNoite(evento)
  const colunas = [NUMERO, NOME, { cabecalho: 'Situação' }, colunaADireita('Entrada'), colunaADireita('Saída')]
  // The index comes from the map over each group, so numbering restarts at 1 in each function,
  // unlike in the other two papers.
  const linhaDe = (linha: LinhaDaCasa, i: number): string => {
    // A missing substitution gives null and a missing flag gives false; the filter removes both
    // before they are joined into the cell.
    const marcas = [
      linha.substituindo && marcador(`entrou no lugar de ${linha.substituindo}`, '#475569'),
      linha.confirmouEnaoVeio && marcador('confirmou e não veio', '#dc2626'),
    ].filter(Boolean)
    const [entrada, saida] = [linha.entradaEm, linha.saidaEm].map(em => (em ? e(hora(em)) : '—'))
    return `<tr><td class="cen">${i + 1}</td><td>${e(linha.nome)}${marcas.join('')}</td><td>${situacaoNaTabela(linha.situacao)}</td><td class="dir">${entrada}</td><td class="dir">${saida}</td></tr>`
  }
  const secoes = grupos.map(({ funcao, pessoas, naCasa: dentro, naoChegaram, jaSairam }) => {
    const partes = [
      `${funcao} — ${pessoas.length} na lista`,
      `${dentro} na casa`,
      naoChegaram > 0 && `${naoChegaram} não chegaram`,
      jaSairam > 0 && `${jaSairam} já saíram`,
    ]
    return secaoDoPapel(partes.filter(Boolean).join(' · '), tabelaDoPapel(colunas, pessoas.map(linhaDe)))
  })
  // Escaped here because the text goes into a note that also carries bold tags.
  const quemFalta = faltam.map(({ nome, funcao }) => `${e(nome)} (${e(funcao)})`).join(' · ')
  const total = `<b>Total geral:</b> ${linhas.length} pessoa(s) em ${grupos.length} função(ões) · ${linhas.filter(estaNaCasa).length} na casa neste momento.`
  // The box with the time and the footer read the same agora, so both show one moment even if
  // building the paper takes a while.
  return montarPapel({
    relatorio: 'conferencia-casa',
    marca: marcaDe(pedido),
    titulo: 'Conferência da casa',
    identificacao: dataDoPapel(evento.data),
    selo: { texto: `${naCasa} na casa` },
    corpo: [
      destaquesDoPapel([
        caixaDoLocal(evento),
        caixaDaData(evento),
        { rotulo: 'Na casa agora', valor: String(naCasa), apoio: resumoDaCasa(todas, evento.vagas) },
        { rotulo: 'Conferido às', valor: horaDoInstante(agora), apoio: 'retrato deste momento' },
      ]),
      faltam.length ? notaDoPapel(`<b>Ainda não chegaram (${faltam.length}):</b> ${quemFalta}.`, 'atencao') : '',
      ...(linhas.length ? [...secoes, notaDoPapel(total)] : [notaDoPapel('Nenhuma pessoa neste recorte.')]),
      notaDoPapel(
        `Lista <b>filtrada</b>: ${e(recorte)}. "Na casa" é quem registrou a <b>entrada e ainda não registrou a saída</b> — não é quem confirmou presença. Este papel é o retrato do horário acima e muda com a noite.`,
      ),
    ].join(''),
    densidade: densidadePelasLinhas(linhas.length + 2 * grupos.length),
    rodape: `Emitido em ${dataHoraBr(agora)}. Recorte: ${e(recorte)}.`,
    tituloJanela: `Conferência — ${evento.localNome} — ${diaBr(evento.data)}`,
  })
}
