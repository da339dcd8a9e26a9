/*
 * Turns a client's rounds and executions over a period into a printable report and opens it in a
 * window. abrirRelatorioDeRondas is the way in; montarRelatorioDeRondas does the work, deriving
 * from the same input the nights of base points, the planned laps and the executions to show, each
 * with its own filter. Those three feed the rings at the top and the sections below. The block
 * functions then return HTML strings, sharing one Contexto so that windows still running are
 * measured against a single instant.
 */
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { agoraEmMs, diaNoFuso, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import type { Posicao } from '@/data/mapa/posicao'
import { abrirPapel } from '@/data/papel/abrir'
import { assinaturasDoPapel, notaDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import { corPadraoDaMarca, type MarcaDoPapel } from '@/data/papel/layouts'
import { tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { compararTexto } from '@/data/texto/basico'
import { ehCorDaMarca } from '@/data/ui/cor'
import { motivoDoErro } from '@/sessao/erros/frases'
import { semAsEmDobro, umaDeCadaVolta } from '../../acompanhar/semAsEmDobro'
import { ehMotivoAutomatico } from '../../fazer/encerrarExecucao'
import { avisoDeRegraAntiga, regraDaExecucao } from '../../fazer/rondaRegra'
import { diasDoCliente, ehPontoBase } from '../../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { janelaAbertaNoMinuto, limitesDaJanela, minutosDaHora } from '../janelas'
import type { MapaDeFundo } from '../mapasDeFundo'
import { janelasDaExecucao, type NoiteDaRonda, noitesDaRonda, parteDasNoites } from '../noitesDaRonda'
import { minutoDoDia } from '../pontoBase'
import { SITUACOES, type SituacaoDoTrecho } from '../situacoes'
import { coberturaDosPontos, estaCoberto, formatarMinutos, horasPedidas, vereditoDaJanela } from '../vereditoDaJanela'
import { desenhoDaExecucao } from './desenhoDaExecucao'
import { agregadoDasJanelas, anelDoIndicador, faixasDaJanela, fitaDaJanela } from './janelasNoPapel'
import { chipsDosPontos } from './pontosNoPapel'
import { voltasDoDiaNoRelatorio } from './voltasNoRelatorio'

export interface DadosDoRelatorioDeRondas {
  clienteId: string
  clienteNome: string
  /** Só quando se escolheu um. */
  postoId?: string
  postoNome: string | null
  /**
   * Both ends are included: the same day in inicio and fim gives a one-day report.
   */
  inicio: Dia
  fim: Dia
  /** "HH:MM"; a primeira depois da segunda pede a noite. */
  horaDe: string
  horaAte: string
  rondas: readonly Ronda[]
  /**
   * May reach beyond the period. The list of executions is cut by date later, while the nights and
   * the planned laps receive everything that belongs to the ronda and pick what they need.
   */
  execucoes: readonly ExecucaoRonda[]
  layout: MarcaDoPapel
  /**
   * Keyed by execution id, like rotas, not by ronda id.
   */
  fundos: ReadonlyMap<string, MapaDeFundo | null>
  rotas?: ReadonlyMap<string, readonly Posicao[]>
}

type Tinta = 'verde' | 'neutro' | 'vermelho' | 'marca'

const pastilha = (texto: string, tinta: Tinta = 'neutro') =>
  `<span class="pastilha ${tinta}">${escaparHtml(texto)}</span>`
/**
 * For finished time: 95 and above is green, 80 to 94 neutral, below 80 red.
 */
const tintaDoPct = (pct: number): Tinta => (pct >= 95 ? 'verde' : pct >= 80 ? 'neutro' : 'vermelho')
/**
 * For a window still running there is no red, because the percentage can still rise: 60 is red
 * when closed and neutral here.
 */
const tintaAberta = (pct: number): Tinta => (pct >= 95 ? 'verde' : 'neutro')
/**
 * A zero total gives 0 instead of NaN. 7 of 9 gives 78. There is no upper limit here; the bar's
 * width is capped where it is drawn.
 */
const pctDe = (parte: number, total: number): number => (total ? Math.round((parte / total) * 100) : 0)

/**
 * Text colours, kept apart from the colours in SITUACOES. The Record type makes a new
 * SituacaoDoTrecho fail to compile until it gets an entry.
 */
const COR_DO_TEXTO: Readonly<Record<SituacaoDoTrecho, string>> = {
  'no-ponto': '#065f46',
  fora: '#991b1b',
  'sem-sinal': '#64748b',
  descoberto: '#7f1d1d',
}

/**
 * The colour is written straight into the CSS, so it must be a valid colour;
 * montarRelatorioDeRondas checks it before calling. The break-inside rules keep an execution or a
 * night from being split between pages where it fits on one.
 */
const estilo = (cor: string) => `
.aneis{display:flex;flex-wrap:wrap;gap:3mm;margin-bottom:var(--vao)}
.indicador{flex:1 1 30%;display:flex;align-items:center;gap:3mm;padding:2mm 3mm;border:.25mm solid #cbd5e1;border-radius:1.2mm;break-inside:avoid}
.indicador b{display:block}.indicador small,.legenda,.faltam{color:#64748b;font-size:7.5pt}.anel{flex:none}
.legenda,.faltam{margin:1mm 0 0}.faltam{color:#9a3412}
.execucao,.noite,.como-ler{break-inside:avoid}
.execucao{margin-bottom:4mm;padding:2.5mm 3mm;border:.25mm solid #cbd5e1;border-radius:1.2mm}
.noite{margin:2mm 0 0;padding-top:2mm;border-top:.2mm solid #e2e8f0}.base{margin-bottom:5mm}.base>.cabeca{break-inside:avoid}
.linha{display:flex;flex-wrap:wrap;justify-content:space-between;align-items:flex-start;gap:1mm 4mm}
.pastilhas{display:flex;flex-wrap:wrap;justify-content:flex-end;gap:1mm}
.pastilha{padding:.4mm 2mm;border-radius:3mm;font-size:7.5pt;font-weight:600;background:#f1f5f9;color:#334155}
.pastilha.verde{background:#d1fae5;color:#065f46}.pastilha.vermelho{background:#fee2e2;color:#991b1b}
.pastilha.marca{background:color-mix(in srgb,${cor} 14%,#fff);color:${cor}}
.barra{height:1.4mm;margin:1.5mm 0;border-radius:1mm;background:#e2e8f0;overflow:hidden}.barra i{display:block;height:100%}
.chips{display:flex;flex-wrap:wrap;gap:1mm;margin-top:1.5mm}.chip{padding:.3mm 1.6mm;border-radius:1mm;font-size:7.5pt;background:#f1f5f9;color:#64748b}
.chip.verde{background:#d1fae5;color:#065f46}.chip.verde-claro{background:#ecfdf5;color:#047857}.chip.laranja{background:#ffedd5;color:#9a3412}
.mapa{display:block;width:100%;margin-top:2mm;border-radius:1mm}
.fita{display:block;width:100%;height:3mm;margin-top:1.5mm;border-radius:1mm}
.pontas{display:flex;justify-content:space-between;color:#64748b;font-size:7pt}
.colunas{display:grid;grid-template-columns:1fr 1.4fr;gap:4mm;margin-top:1mm;font-size:8pt}.colunas p{margin:0}
.cores{display:flex;flex-wrap:wrap;gap:1mm 4mm;margin-top:1mm}.cores i{display:inline-block;width:3mm;height:2mm;margin-right:1mm;border-radius:.5mm}
.assinaturas{justify-content:flex-end}
@media screen and (max-width:820px){.indicador{flex-basis:calc(50% - 3mm);box-sizing:border-box}.assinaturas .assin{flex-basis:100%}}`

interface Contexto {
  /**
   * Read once per report, so that blocks drawn one after another agree on how much of an open
   * window has elapsed.
   */
  agora: number
  cor: string
  rondas: ReadonlyMap<string, Ronda>
  /**
   * Base-point nights by ronda id, already narrowed to the hours requested.
   */
  noites: ReadonlyMap<string, readonly NoiteDaRonda[]>
  fundos: DadosDoRelatorioDeRondas['fundos']
  rotas: DadosDoRelatorioDeRondas['rotas']
}

const VERDE = '#047857'

/** A barra e as pastilhas de uma execução: num ponto base, pelo tempo no ponto; numa volta, pelos pontos. */
function medidaDaExecucao(execucao: ExecucaoRonda, ronda: Ronda | undefined, { agora, cor, noites }: Contexto) {
  // The points and windows come from the rule that applies to this execution, which may differ
  // from what the ronda says now. With no ronda found, ehBase is false and the execution is
  // measured as a lap.
  const { checkpoints, janelasBase } = regraDaExecucao(execucao, ronda)
  const ehBase = !!ronda && ehPontoBase(ronda)
  // Whether this is defined decides the rest: with it, points are judged by presence in their
  // windows; without it, by the passages recorded. The chips and the map follow the same choice.
  const cobertura =
    ehBase && janelasBase.length
      ? coberturaDosPontos(janelasDaExecucao(execucao, ronda, agora), checkpoints)
      : undefined
  // Points with no window that day leave both sides of the fraction. Of four points, one without a
  // window and two covered, the result is 2 of 3, or 67%.
  const doDia = [...(cobertura?.values() ?? [])].filter(estado => estado !== 'sem-janela')
  const cobertos = doDia.filter(estaCoberto).length
  const { totalCheckpoints = 0, passagens = [] } = execucao
  const pct = cobertura ? pctDe(cobertos, doDia.length) : pctDe(passagens.length, totalCheckpoints)

  // Only this execution's share of the ronda's nights is added up. Anything that is not a base
  // point passes an empty list and ends in one of the later branches.
  const soma = agregadoDasJanelas(ehBase ? parteDasNoites(noites.get(ronda.id) ?? [], execucao, agora) : [])
  const pastilhas: string[] = []
  // Starting value, right for a lap. The branches below replace it with the time percentage, or
  // with null to draw no bar.
  let barra: { pct: number; cor: string } | null = { pct, cor: pct >= 100 ? VERDE : cor }
  // Time on the point takes precedence over the count of points. Closed and running windows get
  // separate pills, so an unfinished night does not weigh on the closed figure.
  if (soma.pctFechadas !== null || soma.pctAbertas !== null) {
    const { pctFechadas, pctAbertas } = soma
    if (pctFechadas !== null)
      pastilhas.push(
        pastilha(
          `No ponto ${pctFechadas}% do tempo · ${formatarMinutos(soma.noPontoFechadas)} de ${formatarMinutos(soma.janelaFechadas)}`,
          tintaDoPct(pctFechadas),
        ),
      )
    if (pctAbertas !== null)
      pastilhas.push(
        pastilha(
          `Em andamento: no ponto ${pctAbertas}% do tempo já corrido · ${formatarMinutos(soma.noPontoAbertas)} de ${formatarMinutos(soma.corridoAbertas)} até agora`,
          tintaAberta(pctAbertas),
        ),
      )
    if (doDia.length) pastilhas.push(pastilha(`${cobertos} de ${doDia.length} pontos visitados`))
    // The enclosing condition guarantees that one of the two is not null, which is what makes the
    // assertion hold. The closed figure wins when both exist.
    const p = pctFechadas ?? pctAbertas!
    // 95 or more is green. Below that, a figure from running windows alone is grey, while a closed
    // one is amber from 80 and red under it: 85 closed is amber, 85 still running is grey.
    barra = { pct: p, cor: p >= 95 ? VERDE : pctFechadas === null ? '#94a3b8' : p >= 80 ? '#d97706' : '#b91c1c' }
  } else if (cobertura) {
    // With no point due that day the percentage would be 0 of 0, and an empty bar would read as a
    // failure, so none is drawn.
    if (!doDia.length) barra = null
    pastilhas.push(
      doDia.length
        ? pastilha(`${cobertos}/${doDia.length} pontos cobertos · ${pct}%`, 'marca')
        : pastilha('sem horário de ponto base neste dia'),
    )
  } else if (totalCheckpoints > 0)
    pastilhas.push(pastilha(`${passagens.length}/${totalCheckpoints} pontos · ${pct}%`, 'marca'))
  return { ehBase, checkpoints, cobertura, pastilhas, barra }
}

function pastilhaDoStatus({ status, finalizadaEm }: ExecucaoRonda, ehBase: boolean): string {
  // A finished base-point execution is announced as closed whatever its status, in a neutral tone,
  // since its result is the time on the point and not whether laps were completed.
  if (ehBase && status !== 'em_andamento')
    return pastilha(`Baseamento encerrado${finalizadaEm ? ` às ${horaDoInstante(finalizadaEm)}` : ''}`)
  if (status === 'concluida') return pastilha('Concluída', 'verde')
  return status === 'incompleta' ? pastilha('Incompleta', 'vermelho') : pastilha('Em andamento')
}

function seloDoInicio({ inicioAutomatico, autenticacao, confiancaFacial }: ExecucaoRonda): string {
  // An automatic start comes first, so any authentication also recorded is not shown.
  if (inicioAutomatico) return '▶ iniciada automaticamente'
  // The confidence is a fraction of 1: 0.934 prints as 93%. Without a number only the word
  // remains.
  if (autenticacao === 'facial')
    return `✔ facial${typeof confiancaFacial === 'number' ? ` ${Math.round(confiancaFacial * 100)}%` : ''}`
  return autenticacao === 'rubrica' ? '✍ rubrica' : ''
}

function blocoDaExecucao(execucao: ExecucaoRonda, contexto: Contexto): string {
  const ronda = contexto.rondas.get(execucao.rondaId)
  const { ehBase, checkpoints, cobertura, pastilhas, barra } = medidaDaExecucao(execucao, ronda, contexto)
  const { id, rondaNome, data, iniciadaEm, finalizadaEm, prestador, funcionarioNome, justificativa } = execucao
  // Ids of the points the drawing should treat as done. They are picked by the same test as the
  // chips, so the map and the row beneath the bar do not contradict each other.
  const feitos = new Set(
    cobertura
      ? checkpoints.flatMap(ponto => (estaCoberto(cobertura.get(ponto.id)) ? ponto.id : []))
      : (execucao.passagens ?? []).map(({ checkpointId }) => checkpointId),
  )
  // The end carries its date only when it falls on another local day: from 22:00 to 02:00 the date
  // goes before 02:00. An execution without an end shows just its start.
  const noutroDia = finalizadaEm && diaNoFuso(finalizadaEm) !== diaNoFuso(iniciadaEm)
  const fim = finalizadaEm && `–${noutroDia ? `${diaEMes(finalizadaEm)} ` : ''}${horaDoInstante(finalizadaEm)}`
  const quando = `${diaBr(data)} · ${horaDoInstante(iniciadaEm)}${fim ?? ''}`
  const selos = [prestador && 'freelance', seloDoInicio(execucao)]
    .filter(Boolean)
    .map(selo => ` ${pastilha(String(selo))}`)
  // The width is capped at 100 because the percentage has no ceiling of its own. A justification
  // that ehMotivoAutomatico recognises loses the prefix, so it is not attributed to the guard.
  return `<article class="execucao"><div class="linha"><div><b>${escaparHtml(rondaNome)}</b><div>${quando} · ${prestador ? 'Prestador' : 'Vigilante'}: <b>${escaparHtml(funcionarioNome || '—')}</b>${selos.join('')}</div></div><div class="pastilhas">${pastilhas.join('')}${pastilhaDoStatus(execucao, ehBase)}</div></div>${
    barra ? `<div class="barra"><i style="width:${Math.min(100, barra.pct)}%;background:${barra.cor}"></i></div>` : ''
  }${chipsDosPontos(checkpoints, execucao, cobertura)}${
    justificativa
      ? `<p>💬 ${ehMotivoAutomatico(justificativa) ? '' : 'Justificativa do vigilante: '}${escaparHtml(justificativa)}</p>`
      : ''
  }${desenhoDaExecucao({
    checkpoints,
    trilha: execucao.trilha,
    feitos,
    fundo: contexto.fundos.get(id),
    rota: contexto.rotas?.get(id),
  })}</article>`
}

/**
 * Both limits are included, and an instant paraMs cannot read counts as outside.
 */
const dentroDaJanela = (em: unknown, { deMs, ateMs }: { deMs: number; ateMs: number }): boolean => {
  const ms = paraMs(em)
  return ms !== null && ms >= deMs && ms <= ateMs
}

function blocoDaNoite({ dia, doDia, x }: NoiteDaRonda): string {
  const { janela, emAndamento, noPonto, minutos, fora, semSinal, descoberto, porPonto, trechos } = x
  // A fita é da janela inteira, como diz o horário por baixo dela: o que ainda não correu, ou não se pedia, fica em branco.
  const { deMs, ateMs } = limitesDaJanela(dia, janela)
  const { tom } = vereditoDaJanela(janela, x)
  // A missing or non-numeric target becomes 0, and the running pill then leaves out the sentence
  // about it.
  const meta = Number(janela.metaPct) || 0
  // A running night is measured over the time elapsed so far; a closed one uses the percentage
  // already worked out in x.
  const pct = emAndamento ? (agregadoDasJanelas([x]).pctAbertas ?? 0) : x.pct
  // The target is judged only once the window has closed. A tone that is neither 'bom' nor 'ruim'
  // produces no pill.
  const daMeta = emAndamento
    ? pastilha(`⏳ em andamento${meta > 0 ? ` — a meta de ${meta}% é julgada quando a janela fechar` : ''}`)
    : tom === 'bom'
      ? pastilha(`✔ meta ${meta}%`, 'verde')
      : tom === 'ruim'
        ? pastilha(`✖ meta ${meta}%`, 'vermelho')
        : ''
  const linha = (rotulo: string, quantos: number) =>
    quantos > 0 ? `<p>${rotulo} <b>${formatarMinutos(quantos)}</b></p>` : ''
  const ateQuando = emAndamento ? ` até agora (a janela vai até ${escaparHtml(janela.fim)})` : ''
  // The split by point appears only with two or more; for a single one it would repeat the total.
  const pontos =
    porPonto.length > 1
      ? `<p>${porPonto.map(({ nome, minutos: la }) => `${escaparHtml(nome)}: ${formatarMinutos(la)}`).join(' · ')}</p>`
      : ''
  // The 2 is the length in minutes below which stretches are hidden. The sentence that sums up the
  // hidden ones also says 2 min, so change both together.
  const { faixas, escondidas, minutosEscondidos } = faixasDaJanela(x, 2)
  // An execution can span several windows, so its notes are filtered by the limits in x; otherwise
  // the same note would appear under each night. The alerts are counted with the same filter.
  const notas = doDia
    .flatMap(({ justificativasBase }) => justificativasBase ?? [])
    .filter(({ em }) => dentroDaJanela(em, x))
    .map(
      ({ em, por, texto }) =>
        `<p>💬 ${horaDoInstante(em)}${por ? ` ${escaparHtml(por)}` : ''}: "${escaparHtml(texto)}"</p>`,
    )
  const alertas = somaDe(
    doDia,
    ({ alertasBase }) => (alertasBase ?? []).filter(({ em }) => dentroDaJanela(em, x)).length,
  )
  return `<div class="noite"><div class="linha"><span><b>${diaBr(dia)}</b> · ${horasPedidas(x)}</span><span class="pastilhas">${pastilha(`${pct}% no ponto${emAndamento ? ' até agora' : ''}`, (emAndamento ? tintaAberta : tintaDoPct)(pct))}${daMeta}</span></div>${fitaDaJanela(trechos, deMs, ateMs)}<div class="pontas"><span>${escaparHtml(janela.inicio)}</span><span>${escaparHtml(janela.fim)}</span></div><div class="colunas"><div><p>No ponto: <b>${formatarMinutos(noPonto)}</b> de ${formatarMinutos(minutos)}${ateQuando}</p>${linha('Fora do ponto:', fora)}${linha('Sem sinal de GPS:', semSinal)}${linha('Descoberto (sem baseamento):', descoberto)}${pontos}</div><div>${faixas
    .map(
      faixa =>
        `<p style="color:${COR_DO_TEXTO[faixa.situacao]}">· ${escaparHtml(faixa.texto)} (${formatarMinutos(faixa.minutos)})</p>`,
    )
    .join('')}${
    escondidas
      ? `<p>· e mais ${escondidas} trecho(s) de menos de 2 min, somando ${formatarMinutos(minutosEscondidos)}</p>`
      : ''
  }${notas.join('')}${alertas ? `<p>🔔 ${alertas} alerta(s) enviado(s)</p>` : ''}</div></div></div>`
}

function blocoDaBase(ronda: Ronda, noites: readonly NoiteDaRonda[]): string {
  // The first night goes inside the heading block, which is kept from breaking, so that a title is
  // not left alone at the foot of a page.
  const [primeira, ...outras] = noites
  // An empty string for a ronda without nights lets the caller test the joined text to decide
  // whether the section exists.
  if (!primeira) return ''
  const { pctFechadas, abertas, pctAbertas } = agregadoDasJanelas(noites.map(({ x }) => x))
  const pastilhas = [
    pctFechadas !== null &&
      pastilha(`${pctFechadas}% no ponto no período${abertas ? ' (janelas encerradas)' : ''}`, tintaDoPct(pctFechadas)),
    pctAbertas !== null && pastilha(`em andamento: ${pctAbertas}% no ponto até agora`, tintaAberta(pctAbertas)),
  ].filter(Boolean)
  // The same execution can belong to several nights; the Set hands each object over once.
  const aviso = avisoDeRegraAntiga([...new Set(noites.flatMap(({ doDia }) => doDia))], ronda)
  return `<article class="base"><div class="cabeca"><div class="linha"><div><b>${escaparHtml(ronda.nome)}</b><div>Ponto base · ${ronda.checkpoints.map(({ nome }) => escaparHtml(nome)).join(' ou ')}</div></div><div class="pastilhas">${pastilhas.join('')}</div></div>${aviso ? `<p class="faltam">⚠ ${escaparHtml(aviso)}</p>` : ''}${blocoDaNoite(primeira)}</div>${outras.map(blocoDaNoite).join('')}</article>`
}

interface VoltasDaRonda {
  nome: string
  previstas: number
  concluidas: number
  incompletas: number
  /**
   * Already formatted as day and month plus planned time, ready to be listed.
   */
  perdidas: string[]
}

/** Ainda não se cumpriu, nem deixou de se cumprir. */
const vaiAMeio = ({ status }: ExecucaoRonda): boolean => status === 'em_andamento'

const PERDIDAS_A_VISTA = 20

const tabelaDasVoltas = (linhas: readonly VoltasDaRonda[]) =>
  tabelaDeRegistros<VoltasDaRonda>(
    [
      { cabecalho: 'Ronda', largura: '28%', celula: ({ nome }) => escaparHtml(nome) },
      { cabecalho: 'Previstas', alinhamento: 'direita', celula: ({ previstas }) => String(previstas) },
      { cabecalho: 'Concluídas', alinhamento: 'direita', celula: ({ concluidas }) => String(concluidas) },
      { cabecalho: 'Incompletas', alinhamento: 'direita', celula: ({ incompletas }) => String(incompletas) },
      {
        cabecalho: 'Não realizadas',
        largura: '36%',
        celula: ({ perdidas }) => {
          // Negative when the list is short, and then no remainder is printed. With 23 missed, the
          // cell shows 23 in bold, 20 of them by date and "e mais 3".
          const outras = perdidas.length - PERDIDAS_A_VISTA
          if (!perdidas.length) return '—'
          return `<b>${perdidas.length}</b>: ${perdidas.slice(0, PERDIDAS_A_VISTA).join(', ')}${outras > 0 ? ` e mais ${outras}` : ''}`
        },
      },
    ],
    linhas,
    '',
  )

/** As horas do dia que se pediram; a primeira depois da segunda passa da meia-noite. */
function dentroDasHoras(minuto: number, { horaDe, horaAte }: Pick<DadosDoRelatorioDeRondas, 'horaDe' | 'horaAte'>) {
  // Both ends are included. From 22:00 to 06:00 gives 1320 and 360: minute 1380 passes the first
  // test, 120 the second, and 720 neither. An empty horaAte means the end of the day.
  const de = minutosDaHora(horaDe)
  const ate = minutosDaHora(horaAte || '23:59')
  return de <= ate ? minuto >= de && minuto <= ate : minuto >= de || minuto <= ate
}

const indicador = (pct: number, cor: string, titulo: string, apoio: string): string =>
  `<div class="indicador">${anelDoIndicador(pct, cor)}<div><b>${titulo}</b><small>${apoio}</small></div></div>`

/**
 * The legend is built from SITUACOES, so a situation added there appears here without further
 * edits.
 */
const COMO_LER = `<div class="como-ler">${notaDoPapel(
  `<b>Como ler este documento.</b> Uma volta cobra passar pelos pontos; um ponto base cobra permanecer. Só o tempo provado no ponto conta para a meta: o tempo sem sinal não conta como cumprido nem como falta.<div class="cores">${Object.values(
    SITUACOES,
  )
    .map(({ nome, cor }) => `<span><i style="background:${cor}"></i>${nome}</span>`)
    .join('')}</div>`,
)}</div>`

/** O papel não se corrige, e na manhã seguinte ainda há telefones por dar notícia da noite. */
const contadoAntesDeTudoChegar = (fim: Dia, agora: number): string =>
  fim < somarDias(diaNoFuso(agora), -1)
    ? ''
    : notaDoPapel(
        `Contado em ${diaEMes(agora)} às ${horaDoInstante(agora)}. Um aparelho que tenha ficado sem sinal ainda pode entregar o que registrou.`,
      )

/** As rondas de um cliente num período, para ele ou para a operação. */
export function montarRelatorioDeRondas(dados: DadosDoRelatorioDeRondas): string {
  const { clienteId, clienteNome, postoId, postoNome, inicio, fim, horaDe, horaAte, layout, fundos, rotas } = dados
  // The one clock reading of the report; it goes to the nights, the laps, the blocks and the
  // closing notice.
  const agora = agoraEmMs()
  // The brand colour ends up inside the style sheet, hence the check and the default.
  const cor = ehCorDaMarca(layout.cor) ? layout.cor : corPadraoDaMarca
  // A sorted copy, whose order by name carries over to the table of laps and the base-point
  // blocks.
  const rondas = dados.rondas.toSorted((a, b) => compararTexto(a.nome, b.nome))
  const porRonda = agruparPor(dados.execucoes, ({ rondaId }) => rondaId)
  // The day count is the difference plus one: equal dates give 0 + 1 = 1. A null difference
  // becomes -1 + 1 = 0, and reversed dates also end as an empty list.
  const dias = Array.from({ length: (diasEntre(inicio, fim) ?? -1) + 1 }, (_, i) => somarDias(inicio, i))

  // A night stays if its window starts within the requested hours or is already open at horaDe.
  // Asking from 22:00 to 06:00 therefore keeps a window from 18:00 to 06:00, whose start alone
  // would exclude it. Nights with zero minutes are dropped.
  const noites = new Map(
    rondas
      .filter(ehPontoBase)
      .map(ronda => [
        ronda.id,
        noitesDaRonda(
          ronda,
          diasDoCliente(ronda, clienteId, dias, postoId),
          porRonda.get(ronda.id) ?? [],
          agora,
        ).filter(
          ({ x }) =>
            x.minutos > 0 &&
            (dentroDasHoras(minutosDaHora(x.janela.inicio), dados) ||
              janelaAbertaNoMinuto(x.janela, minutosDaHora(horaDe))),
        ),
      ]),
  )
  // Duplicates go first, then the period and the hour of the start are applied. An execution with
  // an unreadable start is left out, and one that began before the requested hours is too, even if
  // it ran into them.
  const execucoes = semAsEmDobro(dados.execucoes, rondas)
    .filter(({ data, iniciadaEm }) => {
      const ms = paraMs(iniciadaEm)
      return data >= inicio && data <= fim && ms !== null && dentroDasHoras(minutoDoDia(ms), dados)
    })
    .toSorted((a, b) => (a.iniciadaEm < b.iniciadaEm ? -1 : 1))

  const voltas = rondas.flatMap((ronda): VoltasDaRonda | never[] => {
    // Laps still to come or under way are removed before counting, so they are neither planned nor
    // missed yet. The hour tested is the planned one, so a late start does not move a lap out of
    // the report.
    const doPeriodo = diasDoCliente(ronda, clienteId, dias, postoId).flatMap(dia =>
      voltasDoDiaNoRelatorio(ronda, dia, porRonda.get(ronda.id) ?? [], agora)
        .filter(({ exec, futura }) => !futura && !(exec && vaiAMeio(exec)))
        .filter(({ hora }) => dentroDasHoras(minutosDaHora(hora), dados))
        .map(volta => ({ ...volta, dia })),
    )
    const com = (status: ExecucaoRonda['status']) => doPeriodo.filter(({ exec }) => exec?.status === status).length
    // An empty array makes flatMap skip a ronda with no laps, so the table has no rows of zeros.
    return doPeriodo.length
      ? {
          nome: ronda.nome,
          previstas: doPeriodo.length,
          concluidas: com('concluida'),
          incompletas: com('incompleta'),
          perdidas: doPeriodo.filter(({ exec }) => !exec).map(({ dia, hora }) => `${diaEMes(dia)} ${hora}`),
        }
      : []
  })

  const previstas = somaDe(voltas, volta => volta.previstas)
  const concluidas = somaDe(voltas, volta => volta.concluidas)
  // Membership is by object identity: umaDeCadaVolta and semAsEmDobro must both return the
  // original execution objects, since copies would match nothing and the points ring would
  // disappear.
  const contam = new Set(umaDeCadaVolta(dados.execucoes, rondas))
  // Only finished executions with points to visit count towards the ring; one under way would
  // lower it with points it may still reach.
  const dePercurso = execucoes.filter(
    execucao => execucao.totalCheckpoints > 0 && contam.has(execucao) && !vaiAMeio(execucao),
  )
  const pontos = somaDe(dePercurso, ({ totalCheckpoints }) => totalCheckpoints)
  const verificados = somaDe(dePercurso, ({ passagens }) => passagens?.length ?? 0)
  // Adds up the nights of all the base points together. The ring uses the closed part only and is
  // left out when no window has closed.
  const base = agregadoDasJanelas([...noites.values()].flat().map(({ x }) => x))
  const aneis = [
    previstas > 0 &&
      indicador(pctDe(concluidas, previstas), cor, 'Voltas concluídas', `${concluidas} de ${previstas} previstas`),
    pontos > 0 && indicador(pctDe(verificados, pontos), cor, 'Pontos verificados', `${verificados} de ${pontos}`),
    base.pctFechadas !== null &&
      indicador(
        base.pctFechadas,
        cor,
        'Tempo no ponto base',
        `${formatarMinutos(base.noPontoFechadas)} de ${formatarMinutos(base.janelaFechadas)}`,
      ),
  ].filter(Boolean)

  const contexto: Contexto = { agora, cor, rondas: new Map(rondas.map(r => [r.id, r])), noites, fundos, rotas }
  const dasBases = rondas.map(ronda => blocoDaBase(ronda, noites.get(ronda.id) ?? [])).join('')
  const periodo = inicio === fim ? diaBr(inicio) : `${diaBr(inicio)} a ${diaBr(fim)}`
  // The full day is the default view, so the hours are named only when they narrow it.
  const horas = horaDe === '00:00' && horaAte === '23:59' ? '' : `das ${horaDe} às ${horaAte}`
  // The empty notice needs the three sources to be empty at once; a period with only missed laps
  // still has something to tell.
  const nada = !execucoes.length && !dasBases && !voltas.length
  // Sections without content become empty strings and vanish in the join. The notice about late
  // data depends on fim: on the 10th it appears for periods ending on the 9th or later, not for
  // one ending on the 8th.
  return montarPapel({
    relatorio: 'relatorio-rondas',
    marca: layout,
    titulo: 'Relatório de rondas',
    identificacao: [clienteNome || 'Cliente', postoNome, periodo, horas].filter(Boolean).join(' · '),
    corpo: [
      aneis.length ? `<div class="aneis">${aneis.join('')}</div>` : '',
      nada ? notaDoPapel('Nenhuma ronda neste período e horário.') : COMO_LER,
      contadoAntesDeTudoChegar(fim, agora),
      voltas.length ? secaoDoPapel('Voltas previstas', tabelaDasVoltas(voltas)) : '',
      dasBases ? secaoDoPapel('Ponto base, noite a noite', dasBases) : '',
      execucoes.length
        ? secaoDoPapel('Rondas feitas', execucoes.map(execucao => blocoDaExecucao(execucao, contexto)).join(''))
        : '',
      assinaturasDoPapel([
        { rotuloVazio: layout.empresa, dicaVazio: 'operação' },
        { rotuloVazio: clienteNome || 'Cliente', dicaVazio: 'ciente' },
      ]),
    ].join(''),
    rodape: 'Horários e posições registrados pelo aparelho do vigilante durante a ronda.',
    tituloJanela: `Rondas — ${clienteNome || 'Cliente'} ${periodo}`,
    estiloExtra: estilo(cor),
  })
}

function fechar(janela: Window | null | undefined): void {
  // Closing is a courtesy on the way out of a failure, so an exception here must not replace the
  // message the person is about to get.
  try {
    janela?.close()
  } catch {
    // Já estava fechada.
  }
}

/** `janela` é a que se abriu no clique. Devolve o que dizer à pessoa quando o relatório não saiu. */
export function abrirRelatorioDeRondas(dados: DadosDoRelatorioDeRondas, janela?: Window | null): string | null {
  // Checked before anything is built. The window opened by the click would stay blank, so it is
  // closed before the explanation is returned.
  if (!dados.rondas.length) {
    fechar(janela)
    return `Nenhuma ronda está vinculada a ${dados.clienteNome || 'este cliente'} — o relatório não foi gerado. Escolha o cliente das rondas (a lista mostra quantas cada um tem).`
  }
  try {
    // Opening sits inside the try together with the assembly, so a failure in either closes the
    // window and comes back as a sentence instead of an exception.
    return abrirPapel(montarRelatorioDeRondas(dados), 'o relatório de rondas', janela)
  } catch (erro) {
    fechar(janela)
    return `Não consegui montar o relatório: ${motivoDoErro(erro)}`
  }
}
