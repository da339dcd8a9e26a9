/*
 * Draws the report model as an HTML document and opens it. abrirRelatorioDaNoite calls
 * papelDoRelatorioDaNoite, which gets the sheets from paginasDoRelatorio and hands them to
 * montarPapel with brand, footer and style. The chapter functions return strings of HTML, and an
 * empty string stands for nothing to show, which lets the caller drop a wrapper or print a
 * fallback phrase. Texts in the model are raw, so when changing a chapter check whether the helper
 * in use expects raw text or finished HTML.
 */
import { agoraEmMs } from '@/data/calendario/fuso'
import { dataHoraInteira } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import { assinaturasDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml as e, ehImagemEmDados, textoEscapadoEmHtml } from '@/data/papel/html'
import { comPontoFinal } from '@/data/texto/basico'
import { preencherTexto } from '../textos/preencherTexto'
import type { FotoDoRelatorio } from '../tiposDaNoite'
import { type ModeloDoRelatorioDaNoite, TEXTOS_PADRAO, type TextosDoRelatorio } from './modeloDoRelatorio'
import { ehSublinha } from './relatorio'

type Modelo = ModeloDoRelatorioDaNoite

export interface PedidoDoPapel {
  modelo: Modelo
  layout: { nomeExibicao: string; corPrimaria?: string | null; logoDataUrl?: string | null; slogan?: string }
  empresa: { nome: string; cnpj?: string | null; endereco?: string | null }
  textos?: TextosDoRelatorio
  agora?: unknown
}

/**
 * The `data-falhou` rule works together with esconderFotosQueFalham, which sets that attribute on
 * a photo that fails to decode. Rename one without the other and broken photos show again.
 */
const ESTILO = `
.fraco{color:#64748b}
.dados+.dados,.original+.dados{margin-top:3mm}
.capa{margin:0 0 var(--vao)}
.capa .tipo{margin:0;color:#64748b;font-size:9pt}
.capa h1{margin:1mm 0;font-size:20pt;line-height:1.15}
.capa .quando{margin:0 0 3mm}
.capa img{display:block;width:100%;max-height:150mm;margin:0 0 4mm;border-radius:1.5mm;object-fit:cover}
.numeros{display:flex;gap:6mm}
.numeros b{display:block;font-size:18pt;line-height:1.1}
.item{margin:0 0 3mm;break-inside:avoid}
.item p{margin:.6mm 0}
.item.grave{padding-left:3mm;border-left:.8mm solid #b91c1c}
.grave .classe{color:#b91c1c}
.original{color:#475569;font-size:8.5pt}
.fotos{display:grid;grid-template-columns:repeat(3,1fr);gap:2.5mm;margin:1.5mm 0 0}
.fotos.grandes{grid-template-columns:repeat(2,1fr)}
.fotos img{width:100%;aspect-ratio:4/3;border-radius:1mm;object-fit:cover;break-inside:avoid}
img[data-falhou="1"]{display:none}
.historico p{margin:.6mm 0;font-size:8.5pt}
.historico .sub{padding-left:4mm;color:#475569}
`

/**
 * Takes raw text and converts it itself, so running `e` on it beforehand would escape it twice.
 * `classe` goes in as it is and is meant for the fixed class names used here.
 */
const paragrafo = (texto: string, classe = '') =>
  `<p${classe && ` class="${classe}"`}>${textoEscapadoEmHtml(texto)}</p>`

/**
 * An address that ehImagemEmDados turns down gives an empty string rather than a broken image.
 * Callers rely on that to leave out the frame around it.
 */
const imagem = (endereco: string | null | undefined, alt: string) =>
  ehImagemEmDados(endereco) ? `<img src="${endereco}" alt="${e(alt)}"/>` : ''

function gradeDeFotos(fotos: readonly FotoDoRelatorio[], alt: string, grande = false): string {
  const imagens = fotos.map(({ dataUrl }) => imagem(dataUrl, alt)).join('')
  // With no usable image the result is empty, not an empty grid. For chapter 10 this makes the
  // whole section disappear.
  return imagens && `<div class="fotos${grande ? ' grandes' : ''}">${imagens}</div>`
}

/**
 * Only the label is escaped here. The value is inserted as HTML, since the "Local" row brings a
 * line break and a span, so each caller escapes its own values.
 */
const duasColunas = (linhas: readonly (readonly [string, string])[]) =>
  `<table class="dados"><tbody>${linhas
    .map(([rotulo, valor]) => `<tr><td style="width:45mm"><b>${e(rotulo)}</b></td><td>${valor}</td></tr>`)
    .join('')}</tbody></table>`

function capa({ evento, fotoCapa, totalPessoas, ocorrencias, achados, houveAchados }: Modelo): string {
  const { nome, localNome, dataBr, diaDaSemana, inicio } = evento
  // Occurrences are counted by group: one with two retifications adds 1 to this number, not 3.
  const numeros = [
    [totalPessoas, 'profissionais em campo'],
    [ocorrencias.length, 'ocorrência(s) registrada(s)'],
    // O que se listou antes de responder que não houve fica por dizer, como no capítulo.
    [houveAchados === false ? 0 : achados.length, 'objeto(s) encontrado(s)'],
  ]
  return `<div class="capa"><p class="tipo">Relatório de evento</p><h1>${e(nome)}</h1><p class="quando"><b>${e(localNome)}</b><br/>${e(dataBr)} · ${e(diaDaSemana)}${inicio ? ` · início às ${e(inicio)}` : ''}</p>${imagem(fotoCapa?.dataUrl, 'Foto de capa')}<div class="numeros">${numeros.map(([n, rotulo]) => `<div><b>${n}</b>${rotulo}</div>`).join('')}</div></div>`
}

/**
 * Indexed by `como`. presencasNoRelatorio writes 'lancada' for entries made by hand and otherwise
 * copies the moment of the inclusion, so a new moment needs a phrase here.
 */
const COMO_ENTROU = {
  lancada: 'Presença lançada à mão',
  durante: 'Incluído durante a noite',
  depois: 'Incluído depois da noite',
}

function recursos({ recursos: daNoite, efetivoConfirmado }: Modelo, vazio: string): string {
  const { porFuncao, aParte, chegaramDepois, equipamentos } = daNoite
  // With no confirmation the map is simply empty, and the test on `efetivoConfirmado` further down
  // keeps the column out, so nobody reads a row of zeros as a count.
  const conferidos = new Map(efetivoConfirmado?.resumo.map(({ funcao, qtd }) => [funcao, qtd]))
  const registrados = new Map(porFuncao.map(({ funcao, qtd }) => [funcao, qtd]))
  // Rows come from both lists, so a function confirmed but never registered still appears. With 3
  // Vigilante registered, and 2 Vigilante and 1 Copa confirmed, the rows are Vigilante 3 and 2,
  // then Copa 0 and 1. Registered functions keep their order and come first.
  const pessoas = [...new Set([...registrados.keys(), ...conferidos.keys()])].map(
    funcao =>
      `<tr><td>${e(funcao)}</td><td class="dir">${registrados.get(funcao) ?? 0}</td>${efetivoConfirmado ? `<td class="dir">${conferidos.get(funcao) ?? 0}</td>` : ''}</tr>`,
  )
  // The third heading depends on the same test as the third cell of each row above. Change both
  // together or the columns stop lining up.
  const colunas = [
    { cabecalho: 'Função' },
    { cabecalho: 'Registrados', alinhamento: 'direita' as const },
    ...(efetivoConfirmado ? [{ cabecalho: 'Confirmados', alinhamento: 'direita' as const }] : []),
  ]
  const materiais = equipamentos.map(
    ({ item, quantidade }) => `<tr><td>${e(item)}</td><td class="dir">${quantidade}</td></tr>`,
  )
  const doEquipamento = [{ cabecalho: 'Equipamento' }, { cabecalho: 'Quantidade', alinhamento: 'direita' as const }]
  // An empty table gives 0 and an empty list of late arrivals gives an empty string; the filter
  // removes both. notaDoPapel receives markup here, which is why the late arrivals are escaped by
  // hand.
  const blocos = [
    pessoas.length && tabelaDoPapel(colunas, pessoas),
    ...aParte.map(({ funcao, como, por, motivo }) =>
      paragrafo(`${COMO_ENTROU[como]}: ${funcao}${por ? `, por ${por}` : ''}. Motivo: ${motivo}`, 'original'),
    ),
    chegaramDepois &&
      notaDoPapel(
        `<b>Chegou depois do fechamento</b> deste relatório, e não está nos números dele: ${e(chegaramDepois)}.`,
        'atencao',
      ),
    materiais.length && tabelaDoPapel(doEquipamento, materiais),
  ].filter(Boolean)
  // The fallback phrase needs every block to be missing. A night with equipment and no presences
  // prints just the equipment table.
  return blocos.join('') || paragrafo(vazio, 'fraco')
}

function ocorrencia(o: Modelo['ocorrencias'][number]): string {
  const hora = o.hora ? ` · por volta das ${e(o.hora)}` : ''
  // Null when the text was never revised, and the `??` in the return line turns that into nothing.
  // Without an author, the record is credited to "portaria".
  const original =
    o.original && `${paragrafo(`Registro original (${o.autorNome || 'portaria'}):\n${o.original}`, 'original')}`
  // Built by hand instead of through paragrafo because the label is bold markup; each variable
  // part is therefore escaped on its own.
  const retificacoes = o.retificacoes.map(
    r =>
      `<p class="original"><b>Retificação${r.em ? ` às ${e(r.em)}` : ''}${r.autorNome ? ` — ${e(r.autorNome)}` : ''}:</b> ${textoEscapadoEmHtml(r.texto)}</p>`,
  )
  const foto = imagem(o.foto, `Foto da ocorrência ${o.numero}`)
  return `<div class="item${o.grave ? ' grave' : ''}"><p><b>${o.numero} <span class="classe">${e(o.tipo)}</span></b>${hora}</p>${paragrafo(o.texto)}${o.acrescentoDepois ? paragrafo(o.acrescentoDepois, 'original') : ''}${original ?? ''}${retificacoes.join('')}${foto && `<div class="fotos">${foto}</div>`}</div>`
}

function ocorrencias({ houveFurto, ocorrencias: lista }: Modelo, vazio: string): string {
  // Three states: null means the question was not answered and prints nothing, while yes and no
  // each print a note, with a different tone.
  const furto =
    houveFurto === null
      ? ''
      : notaDoPapel(`<b>Houve furto no local?</b> ${houveFurto ? 'Sim.' : 'Não.'}`, houveFurto ? 'atencao' : 'ok')
  // The answer about theft stands even when no occurrence was recorded, so the two notes can
  // appear one after the other.
  return furto + (lista.map(ocorrencia).join('') || notaDoPapel(e(vazio), 'ok'))
}

const SEM_DESCRICAO = 'objeto sem descrição'

function achado(a: Modelo['achados'][number]): string {
  const realce = (texto: string) => `<mark>${texto}</mark>`
  // Both weak spots of a hand-over are highlighted: no receiver at all, and a receiver who was not
  // confirmed. Given to "gerência" at 02:10 without confirmation, it reads "Entregue a gerência às
  // 02:10 — entrega não confirmada." with the last words marked. `realce` does not escape, so it
  // gets fixed phrases only.
  const entrega = a.entregueA.trim()
    ? ` Entregue a ${e(a.entregueA)}${a.entregueAs ? ` às ${e(a.entregueAs)}` : ''}${a.confirmado ? ' (entrega confirmada)' : ` — ${realce('entrega não confirmada')}`}.`
    : ` ${realce('Sem registro de quem recebeu.')}`
  const dono = a.devolvidoA ? ` Devolvido ao dono: ${e(comPontoFinal(a.devolvidoA))}` : ''
  return `<div class="item"><p><b>${a.numero}</b> — ${e(comPontoFinal(a.descricao || SEM_DESCRICAO))}${entrega}${dono}</p>${gradeDeFotos(a.fotos, `Objeto ${a.numero}`)}</div>`
}

function achados({ houveAchados, achados: lista }: Modelo, { semAchados, achadosNaoRegistrados }: Frases): string {
  // Only an explicit no hides the list, even one with items in it. Unanswered is not a no: with
  // nothing listed, it gets the phrase for finds that were not recorded.
  if (houveAchados === false) return notaDoPapel(e(semAchados), 'ok')
  return lista.map(achado).join('') || notaDoPapel(e(achadosNaoRegistrados))
}

/**
 * The full stop is added before escaping, so comPontoFinal judges the ending as it was typed and
 * not the tail of an HTML entity.
 */
const apreensao = (a: Modelo['apreensoes'][number]): string =>
  `<div class="item"><p><b>${a.numero}</b> — ${e(comPontoFinal(a.descricao || SEM_DESCRICAO))}${a.entregueA ? ` Entregue a ${e(comPontoFinal(a.entregueA))}` : ''}</p>${gradeDeFotos(a.fotos, `Apreensão ${a.numero}`)}</div>`

function assinatura({ assinatura: feita, efetivoConfirmado }: Modelo, vazio: string): string {
  // A missing signature does not stop the paper from being drawn; a warning takes the place of the
  // signature block.
  if (!feita) return notaDoPapel(e(vazio), 'atencao')
  const { nome, cargo, em, rubricaDataUrl } = feita
  const efetivo = efetivoConfirmado ? ` · efetivo confirmado por ${efetivoConfirmado.por}` : ''
  return assinaturasDoPapel([
    {
      nome,
      cargo: cargo || 'Supervisão de segurança',
      rubricaDataUrl,
      detalhes: [`Assinado em ${dataHoraInteira(em)}${efetivo}`],
    },
  ])
}

type Frases = TextosDoRelatorio['frases']

/** As folhas do relatório: com foto, a capa é uma folha só dela. */
function paginasDoRelatorio(modelo: Modelo, frases: Frases, geradoEm: string): string[] {
  const { evento, fotosEquipe, fotosEvento, fotosEncerramento, coordenacao, trilha } = modelo
  const { localNome, endereco, dataBr, diaDaSemana, inicio, publico } = evento
  // Photos of finds and seizures are not in this grid because they are printed beside their own
  // items.
  const fotos = gradeDeFotos([...fotosEquipe, ...fotosEvento, ...fotosEncerramento], 'Foto da noite', true)
  // Chapters 1 to 9 are printed even when empty, each with a fallback where it needs one, so the
  // typed numbers hold. Photos can drop out because they are the last numbered chapter. Moving a
  // chapter also means changing the item numbers set in montarModeloDoRelatorio. In the history,
  // ehSublinha is asked about the line before it is trimmed, since trimming removes its
  // indentation.
  const corpo = [
    secaoDoPapel(
      '1. Evento',
      duasColunas([
        ['Evento', e(evento.nome)],
        ['Local', e(localNome) + (endereco ? `<br/><span class="fraco">${e(endereco)}</span>` : '')],
        ['Data', `${e(dataBr)} — ${e(diaDaSemana)}`],
        ['Início', inicio ? `${e(inicio)} horas` : '—'],
        ['Público aproximado', e(publico)],
      ]),
    ),
    secaoDoPapel('2. Recursos utilizados', recursos(modelo, frases.semPresencas)),
    secaoDoPapel(
      '3. Identificação dos riscos',
      modelo.riscosNumerados.map(({ numero, nome }) => `<p><b>${numero}</b> ${e(nome)}</p>`).join(''),
    ),
    secaoDoPapel(
      '4. Tratamento dos riscos',
      modelo.tratamentos
        .map(t => `<div class="item"><p><b>${t.numero} ${e(t.risco)}</b></p>${paragrafo(t.texto)}</div>`)
        .join('') + paragrafo(frases.tratamentoDemais),
    ),
    secaoDoPapel('5. Dinâmica operacional', paragrafo(modelo.dinamica)),
    secaoDoPapel('6. Ocorrências', ocorrencias(modelo, frases.semOcorrencias)),
    secaoDoPapel('7. Documentos e objetos perdidos', achados(modelo, frases)),
    secaoDoPapel(
      '8. Apreensões',
      modelo.apreensoes.map(apreensao).join('') || notaDoPapel(e(frases.semApreensoes), 'ok'),
    ),
    secaoDoPapel(
      '9. Encerramento',
      modelo.encerramento.map(texto => paragrafo(texto)).join('') || paragrafo(frases.semEncerramento, 'fraco'),
    ),
    fotos && secaoDoPapel('10. Fotos', fotos),
    secaoDoPapel(
      'Coordenação',
      coordenacao.length
        ? duasColunas(coordenacao.map(({ rotulo, nome }) => [rotulo, e(nome)] as const))
        : paragrafo('—', 'fraco'),
    ),
    assinatura(modelo, frases.semAssinatura),
    trilha.length &&
      secaoDoPapel(
        `Histórico deste documento · versão ${modelo.versao}`,
        `<div class="historico">${trilha.map(linha => paragrafo(linha.trim(), ehSublinha(linha) ? 'sub' : '')).join('')}</div>`,
      ),
    notaDoPapel(e(preencherTexto(frases.rodape, { gerado_em: geradoEm, casa: localNome }))),
  ]
    .filter(Boolean)
    .join('')
  // Without a photo the cover becomes the heading above chapter 1 on the same sheet. Either way
  // there is at least one sheet, which is what the caller's `paginas[0]!` counts on.
  return modelo.fotoCapa ? [capa(modelo), corpo] : [capa(modelo) + corpo]
}

export function papelDoRelatorioDaNoite({
  modelo,
  layout,
  empresa,
  textos = TEXTOS_PADRAO,
  agora = agoraEmMs(),
}: PedidoDoPapel): string {
  const { localNome, dataBr } = modelo.evento
  // Derived from the same `agora` that goes out as `emitidoEm`, so the closing note, the footer
  // and the layout speak of one instant. Passing `agora` fixes that instant.
  const geradoEm = dataHoraInteira(agora)
  const paginas = paginasDoRelatorio(modelo, textos.frases, geradoEm)
  // The display name steps in when the company name is empty. The slogan appears under it only
  // when both the CNPJ and the address are missing; one of them is enough to keep it out.
  return montarPapel({
    relatorio: 'relatorio-noite',
    marca: {
      empresa: empresa.nome || layout.nomeExibicao,
      cor: layout.corPrimaria,
      logoDataUrl: layout.logoDataUrl,
      sublinha: [empresa.cnpj && `CNPJ ${empresa.cnpj}`, empresa.endereco].filter(Boolean).join('\n') || layout.slogan,
    },
    titulo: 'Relatório de evento',
    identificacao: dataBr,
    selo: { texto: localNome },
    paginas,
    corpo: paginas[0]!,
    repetirTopo: true,
    rodape: `${e(localNome)} · ${e(dataBr)} · versão ${modelo.versao} · relatório emitido em ${e(geradoEm)}. Documento sem valores financeiros.`,
    tituloJanela: `Relatório — ${localNome} — ${dataBr}`,
    estiloExtra: ESTILO,
    emitidoEm: agora,
  })
}

/** Uma foto estragada some, em vez de deixar um buraco no papel. */
export function esconderFotosQueFalham({ document: documento }: Pick<Window, 'document'>): void {
  // Each decode runs on its own and is not awaited, so the function returns before the photos are
  // checked. The image stays in the document with a mark on it, and the style does the hiding. The
  // catch also keeps a failed decode from becoming an unhandled rejection.
  for (const foto of documento.querySelectorAll('img')) foto.decode().catch(() => foto.setAttribute('data-falhou', '1'))
}

/**
 * `janela` is split off because it only concerns the opening. The rest is the request for the
 * paper, and the photo check goes along as a callback for abrirPapel to run.
 */
export const abrirRelatorioDaNoite = ({ janela, ...pedido }: PedidoDoPapel & { janela?: Window | null }) =>
  abrirPapel(papelDoRelatorioDaNoite(pedido), 'o relatório da noite', janela, esconderFotosQueFalham)
