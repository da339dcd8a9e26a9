/*
 * Builds the printable HTML of a visit to one post, for the client to read.
 * relatorioDaVisitaNoPosto finds the visit, prepares each section as a string and gives them by
 * name to montarCorpoDoPapel, which makes the body that montarPapel wraps. A section without
 * content is an empty string, and the helpers keep it so, which prevents headings over nothing.
 * The checklist arrives through its own document builder, and its styles are joined to the ones
 * here. Photos are looked up by path in `fotos` wherever they appear.
 */
import { agoraEmMs } from '@/data/calendario/fuso'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { assinaturasDoPapel, densidadePelasLinhas, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEmHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { formatarKm } from '@/frota/regras/valores'
import { type AcaoDoChecklist, lerAcao } from '../../checklists/acoes'
import type { ExecucaoLida } from '../../checklists/checklistMotor'
import {
  ESTILO_DO_PAPEL_DO_CHECKLIST,
  htmlDaFoto,
  imagemDe,
  partesDoPapelDoChecklist,
} from '../../checklists/relatorio/checklistDocumento'
import {
  duracaoEmTexto,
  type ExecucaoVisita,
  ehInstanteValido,
  fotosDoItem,
  horaDaVisita,
  type VisitaAoPosto,
  visitaCompleta,
} from '../../visitar/visitaEstado'
import type { ResumoDoRelatorio } from '../tipos'
import { blocoDosPassos, blocoDoTempo, ESTILO_DO_TEMPO } from './tempoNoPapel'
import { linhaDoTempoDaVisita } from './visitaPostoRelatorio'

/** Das correções, o que o relatório mostra. */
export type TratativaDoRelatorio = Pick<AcaoDoChecklist, 'itemId' | 'status' | 'prazo' | 'resolucao'>

export interface ChecklistDoRelatorio {
  execucao: ExecucaoLida
  tratativas: TratativaDoRelatorio[]
}

/**
 * Only exec, the post, its client, the brand, the checklist, the history and the photos are
 * required. Optional values that are empty have their line or detail left out, except emitidoEm,
 * which falls back to the current time.
 */
export interface DadosDoRelatorioDaVisita {
  exec: Pick<ExecucaoVisita, 'data' | 'supervisorNome' | 'visitas'>
  postoId: string
  postoNome: string
  /** Os postos da rota; o cliente só recebe o dele. */
  ordemDosPostos: readonly string[]
  cliente: { nome: string; contatoNome?: string | null; telefone?: string | null }
  postoEndereco?: string | null
  marca: MarcaDoPapel
  permanenciaMinimaMin?: number | null
  checklist: ChecklistDoRelatorio | null
  historico: readonly ResumoDoRelatorio[]
  /** O caminho de cada foto → o que um `<img>` abre; nulo, a que ainda não chegou. */
  fotos: Readonly<Record<string, string | null>>
  link?: string | null
  kmAteOLocal?: number | null
  emitidoEm?: unknown
}

/**
 * Selects the texts, the body and the layout of this paper, so the three calls that receive it
 * must use the same value.
 */
const TIPO = 'relatorio-visita-posto'

/**
 * The checklist and time blocks are embedded in this document, so their styles have to come along
 * with the vp- rules.
 */
const ESTILO = `${ESTILO_DO_PAPEL_DO_CHECKLIST}${ESTILO_DO_TEMPO}
.vp-linha{margin:0;padding:0;list-style:none}
.vp-linha li{position:relative;padding:0 0 2mm 6mm;border-left:.3mm solid #cbd5e1;margin-left:1.4mm;break-inside:avoid}
.vp-linha li::before{content:"";position:absolute;left:-1.6mm;top:.8mm;width:2.6mm;height:2.6mm;border:.5mm solid #94a3b8;border-radius:50%;background:#fff}
.vp-linha li.ok::before{border-color:#059669;background:#059669}
.vp-linha li.atencao::before{border-color:#d97706;background:#fffbeb}
.vp-linha small{display:block;color:#475569}
.vp-item{display:flex;align-items:center;gap:2mm;padding:1mm 0;break-inside:avoid}
.vp-item i{flex:none;width:4mm;height:4mm;border-radius:50%;background:#e2e8f0;font:700 2.6mm/4mm sans-serif;text-align:center}
.vp-item i.ok{background:#059669;color:#fff}.vp-item i.falta{background:#dc2626;color:#fff}
.vp-item span{padding:.2mm 2mm;border-radius:3mm;background:#f1f5f9}
.vp-resumo{margin:0;padding:1mm 0 1mm 4mm;border-left:1mm solid #059669;break-inside:avoid}
.vp-resumo small{display:block;margin-top:1mm;color:#475569;font-style:italic}
`

const galeria = (caminhos: readonly string[], legenda: string, fotos: DadosDoRelatorioDaVisita['fotos']): string =>
  caminhos
    .map(caminho => `<figure>${htmlDaFoto(caminho, fotos)}<figcaption>${escaparHtml(legenda)}</figcaption></figure>`)
    .join('')

/**
 * Keeps an empty string empty; wrapping it would produce an empty grid and make the photos seem to
 * have content.
 */
const emGrade = (figuras: string): string => figuras && `<div class="ck-galeria">${figuras}</div>`

function blocoDoLocal(dados: DadosDoRelatorioDaVisita): string {
  const { exec, postoId, postoNome, ordemDosPostos, cliente, postoEndereco, link, kmAteOLocal } = dados
  // A post missing from the order gives 0, which drops the line. The second of five gives "2º de 5
  // postos", and a route of one post says nothing.
  const lugar = ordemDosPostos.indexOf(postoId) + 1
  // Each value may be text, false, null or empty, and the filter keeps only the rows with
  // something to print. The type check on kmAteOLocal covers both null and undefined.
  const linhas = [
    ['Posto', [postoNome, postoEndereco].filter(Boolean).join(' — ')],
    ['Cliente', cliente.nome],
    ['Contato', [cliente.contatoNome, cliente.telefone].filter(Boolean).join(' · ')],
    ['Supervisor', exec.supervisorNome],
    ['Na rota do dia', lugar > 0 && ordemDosPostos.length > 1 && `${lugar}º de ${ordemDosPostos.length} postos`],
    ['Percurso até o local', typeof kmAteOLocal === 'number' && formatarKm(kmAteOLocal)],
    ['Relatório na internet', link],
  ].filter((linha): linha is [string, string] => !!linha[1])
  return notaDoPapel(linhas.map(([rotulo, valor]) => `<b>${rotulo}:</b> ${escaparHtml(valor)}`).join('<br/>'))
}

const linhaDoTempo = (visita: VisitaAoPosto): string => {
  // `tom` becomes the class of the item; 'ok' and 'atencao' have their own marker colours in
  // ESTILO, and another value keeps the grey one.
  const itens = linhaDoTempoDaVisita(visita).map(
    ({ em, texto, tom, detalhe }) =>
      `<li class="${tom}"><b>${horaDaVisita(em)}</b> ${escaparHtml(texto)}${detalhe ? `<small>${escaparHtml(detalhe)}</small>` : ''}</li>`,
  )
  return itens.length ? `<ol class="vp-linha">${itens.join('')}</ol>` : ''
}

/**
 * Lists every obligation, done or not, then puts the photos of them all in a single grid after the
 * list, each captioned with its obligation's name.
 */
function fotosPedidas({ obrigacoes }: VisitaAoPosto, fotos: DadosDoRelatorioDaVisita['fotos']): string {
  const itens = obrigacoes.map(({ nome, feitaEm }) => {
    // An invalid or absent instant counts as not done: the item gets the cross and no time.
    const feita = ehInstanteValido(feitaEm)
    return `<div class="vp-item"><i class="${feita ? 'ok' : 'falta'}">${feita ? '✓' : '✗'}</i><b>${escaparHtml(nome)}</b>${feita ? `<span>${horaDaVisita(feitaEm)}</span>` : ''}</div>`
  })
  return `${itens.join('')}${emGrade(obrigacoes.map(obrigacao => galeria(fotosDoItem(obrigacao), obrigacao.nome, fotos)).join(''))}`
}

const ocorrencias = ({ observacoes = [] }: VisitaAoPosto, fotos: DadosDoRelatorioDaVisita['fotos']): string =>
  observacoes
    .map(achado =>
      notaDoPapel(
        `<b>${horaDaVisita(achado.em)}</b> ${textoEscapadoEmHtml(achado.texto)}${emGrade(galeria(fotosDoItem(achado), 'Ocorrência', fotos))}`,
        'atencao',
      ),
    )
    .join('')

/**
 * Only null becomes a dash. A score of 0 prints 0%, and zero minutes still goes through
 * duracaoEmTexto.
 */
const linhaDoHistorico = ({ data, supervisorNome, minutos, pct, ocorrencias: quantas, texto }: ResumoDoRelatorio) =>
  `<tr><td>${diaBr(data)}</td><td>${escaparHtml(supervisorNome)}<span class="ck-obs">${textoEscapadoEmHtml(texto)}</span></td><td class="dir">${minutos === null ? '—' : duracaoEmTexto(minutos)}</td><td class="dir">${pct === null ? '—' : `${pct}%`}</td><td class="dir">${quantas}</td></tr>`

const COLUNAS_DO_HISTORICO = [
  { cabecalho: 'Dia', largura: '13%' },
  { cabecalho: 'Supervisor e resumo' },
  { cabecalho: 'Tempo', largura: '11%', alinhamento: 'direita' },
  { cabecalho: 'Checklist', largura: '12%', alinhamento: 'direita' },
  { cabecalho: 'Ocorrências', largura: '14%', alinhamento: 'direita' },
] as const

function blocoDoChecklist({ checklist, fotos, link, emitidoEm }: DadosDoRelatorioDaVisita): string {
  if (!checklist) return ''
  const { execucao, tratativas } = checklist
  // The corrections go through lerAcao first because the report carries only some of their fields.
  const partes = partesDoPapelDoChecklist({
    execucao,
    fotos,
    tratativas: tratativas.map(tratativa => lerAcao(tratativa)),
    link: link ?? null,
    emitidoEm,
  })
  // `galeria` is renamed so that it does not hide the function of that name above.
  const { nota, resumo, atencao, areas, galeria: doChecklist } = partes
  // Only the note goes under the checklist's heading; the other parts follow it as they come.
  return [secaoDoPapel(execucao.checklistNome, nota), resumo, atencao, areas, doChecklist].join('')
}

/** O que a empresa mostra ao cliente da visita a um posto. */
export function relatorioDaVisitaNoPosto(dados: DadosDoRelatorioDaVisita): string {
  const { exec, postoId, postoNome, cliente, marca, permanenciaMinimaMin, historico, fotos } = dados
  const visita = exec.visitas.find(dela => dela.postoId === postoId)
  // Thrown before anything is built, so the caller must be ready to catch it, as the on-screen
  // report does when printing.
  if (!visita) throw new Error('Este posto não está nesta rota.')
  const { data } = exec
  // De quem foi apagado do sistema fica a visita, sem o nome.
  const supervisorNome = exec.supervisorNome || 'O supervisor'
  // Settled once, so the texts, the checklist and the layout all carry the same moment of issue.
  const emitidoEm = dados.emitidoEm ?? agoraEmMs()
  const vars = {
    posto: postoNome,
    cliente: cliente.nome,
    supervisor: supervisorNome,
    data: diaBr(data),
    empresa: marca.empresa,
    emissao: dataHoraBrAs(emitidoEm),
  }
  // Returns the empty html as it is, so the title is only written when there is something under
  // it.
  const secao = (titulo: string, html: string) => html && secaoDoPapel(textoDoPapel(TIPO, titulo, vars), html)
  const { resumo, resumoEm, assinaturaResponsavel: assinatura } = visita
  // The summary's byline uses the original name, not the 'O supervisor' fallback, so without a
  // name it just says "escrito". The signature has three states: undefined when nobody signed,
  // null when someone signed but the image has not arrived, and the image itself. The hint under
  // the empty space changes with the first two.
  const secoes = {
    local: blocoDoLocal(dados),
    tempo: secao('secaoTempo', blocoDoTempo({ visita, data, supervisorNome, permanenciaMinimaMin })),
    passos: secao('secaoPassos', blocoDosPassos(visita)),
    resumo: secao(
      'secaoResumo',
      resumo?.trim()
        ? `<blockquote class="vp-resumo">${textoEscapadoEmHtml(resumo)}<small>escrito${exec.supervisorNome ? ` por ${escaparHtml(exec.supervisorNome)}` : ''}${ehInstanteValido(resumoEm) ? ` às ${horaDaVisita(resumoEm)}` : ''}</small></blockquote>`
        : '',
    ),
    ocorrencias: secao('secaoOcorrencias', ocorrencias(visita, fotos)),
    linhaDoTempo: secao('secaoLinhaDoTempo', linhaDoTempo(visita)),
    checklist: blocoDoChecklist({ ...dados, emitidoEm }),
    fotos: secao('secaoFotos', fotosPedidas(visita, fotos)),
    historico: secao(
      'secaoHistorico',
      historico.length ? tabelaDoPapel(COLUNAS_DO_HISTORICO, historico.map(linhaDoHistorico)) : '',
    ),
    assinatura: assinaturasDoPapel([
      {
        nome: assinatura?.nome || 'Responsável no local',
        cargo: assinatura?.cargo,
        rubricaDataUrl: assinatura && (imagemDaAssinatura(assinatura.dataUrl, fotos) ?? null),
        detalhes: [assinatura && `assinou no celular do supervisor às ${horaDaVisita(assinatura.em)}`],
        dicaVazio: assinatura ? 'a assinatura ainda está chegando do aparelho' : 'assinatura de quem recebeu a visita',
      },
    ]),
  }
  // Decides only the seal; an incomplete visit prints the same sections.
  const completa = visitaCompleta(visita)
  // The density is estimated from 20 lines plus one for each checklist item, so a checklist of 45
  // items counts as 65.
  return montarPapel({
    relatorio: TIPO,
    marca,
    titulo: textoDoPapel(TIPO, 'titulo', vars),
    identificacao: `${postoNome} · ${diaBr(data)}`,
    selo: completa ? { texto: 'Visita completa', cor: '#047857' } : { texto: 'Visita incompleta', cor: '#b45309' },
    corpo: montarCorpoDoPapel(TIPO, secoes, vars, assinante => assinaturasDoPapel([assinante])),
    rodape: textoEmHtml(textoDoPapel(TIPO, 'rodape', vars)),
    densidade: densidadePelasLinhas(20 + (dados.checklist?.execucao.itens.length ?? 0)),
    estiloExtra: ESTILO,
    tituloJanela: `Visita a ${postoNome} — ${diaBr(data)}`,
    emitidoEm,
  })
}

/** Nos registros antigos, a própria imagem está no lugar do caminho. */
export const imagemDaAssinatura = (dataUrl: string, fotos: Readonly<Record<string, string | null>>): string | null =>
  dataUrl.startsWith('data:image/') ? dataUrl : imagemDe(dataUrl, fotos)
