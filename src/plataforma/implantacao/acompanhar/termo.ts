/*
 * Turns a client's stored answers into the completion term, a `Papel` whose body is one string of
 * HTML. `papelDoTermo` first builds the map from ids to names, then joins the highlights, a note,
 * one section per area, the pending records and the signature places. Each value passes through
 * `valorNoTermo` and `camposPreenchidos` as plain text, which the screen also uses, and is escaped
 * only when `valoresParaOTermo` makes HTML of it. Escaping any earlier would show entity codes on
 * the screen and escape twice on paper.
 */
import { dataHoraBr, diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { destaquesDoPapel, lugaresDeAssinatura, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { mascaraDeCep } from '@/data/texto/cep'
import { formatarCnpj, mascaraCpf } from '@/data/texto/documento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import type { AplicacaoDaImplantacao, ResumoDaImplantacao, SituacaoDoItem } from '../colecoes'
import { perguntaPorId, perguntasDaArea } from '../questionario'
import { areasNoEstado, ESTADOS_DA_AREA } from '../resumo'
import {
  type AreaDaImplantacao,
  areasDaImplantacao,
  type CampoDaPergunta,
  type PerguntaDaImplantacao,
  type RespostaGravada,
  type Valores,
} from '../tipos'
import { respostaParaTexto } from '../valoresDosCampos'
import { nomesDosItens } from './nomesDosItens'

/**
 * Limit for each list answer, not for the whole term; the items beyond it are counted in a closing
 * line.
 */
const ITENS_NO_TERMO = 30

/**
 * Partial at both levels: an area with no answers, or a question not answered, is simply absent
 * and must be read with `?.`.
 */
export type RespostasDasAreas = Partial<Record<AreaDaImplantacao, Readonly<Partial<Record<string, RespostaGravada>>>>>

type Nomes = ReadonlyMap<string, string>

/**
 * Converts a stored value to what a person reads. The result is plain text, so whoever puts it
 * into HTML has to escape it.
 */
function valorNoTermo(campo: CampoDaPergunta, texto: string, nomes: Nomes): string {
  switch (campo.tipo) {
    case 'escolha':
      // A stored code that is no longer among the options is shown as it is, so that the answer
      // does not vanish from the paper.
      return campo.opcoes?.find(({ valor }) => valor === texto)?.rotulo ?? texto
    case 'simNao':
      // Anything other than 'sim' reads as "Não". A blank does not get here, because
      // `camposPreenchidos` drops it first.
      return texto === 'sim' ? 'Sim' : 'Não'
    case 'empresa':
    case 'itemDaLista':
      // An id without a name belongs to an item no longer in the answers; the text says so instead
      // of showing the id.
      return nomes.get(texto) ?? '(item removido)'
    case 'cpf': {
      // '—' is what `mascaraCpf` gives when it cannot mask the number, as with ten digits. It
      // would look like a blank field, so '***' shows that something was filled in without
      // revealing it.
      const mascarado = mascaraCpf(texto)
      return mascarado === '—' ? '***' : mascarado
    }
    case 'cnpj':
      return formatarCnpj(texto)
    case 'cep':
      return mascaraDeCep(texto)
    case 'telefone':
      return mascaraDeTelefone(texto)
    case 'data':
      // If the date cannot be formatted, the stored text is kept.
      return diaBr(texto) || texto
    default:
      return texto
  }
}

/** Os campos preenchidos, como se leem no papel e na ficha; do CPF, só uma parte. */
export const camposPreenchidos = (
  { campos }: Pick<PerguntaDaImplantacao, 'campos'>,
  valores: Valores,
  nomes: Nomes,
): { id: string; rotulo: string; texto: string }[] =>
  campos.flatMap(campo => {
    // A field with no text is left out with its label, so the formatters above are called only for
    // filled fields.
    const texto = respostaParaTexto(campo, valores[campo.id])
    return texto ? { id: campo.id, rotulo: campo.rotulo, texto: valorNoTermo(campo, texto, nomes) } : []
  })

/**
 * Returns HTML, with label and text escaped separately: "Empresa" and "Alfa & Filhos" give
 * "Empresa: Alfa &amp; Filhos". Null or missing values give an empty string.
 */
export const valoresParaOTermo = (
  pergunta: Pick<PerguntaDaImplantacao, 'campos'>,
  valores: Valores | null | undefined,
  nomes: Nomes,
): string =>
  camposPreenchidos(pergunta, valores ?? {}, nomes)
    .map(({ rotulo, texto }) => `${escaparHtml(rotulo)}: ${escaparHtml(texto)}`)
    .join('; ')

/**
 * Returns an HTML fragment, or an empty string when there is no value; `linhaDaPergunta` turns
 * that into a dash.
 */
export function respostaParaOTermo(
  pergunta: PerguntaDaImplantacao,
  { valor }: Pick<RespostaGravada, 'valor'>,
  nomes: Nomes,
): string {
  if (!valor) return ''
  const dizer = (valores: Valores) => valoresParaOTermo(pergunta, valores, nomes)
  if (valor.forma === 'unica') return dizer(valor.valores)
  if (valor.forma === 'porEmpresa')
    return Object.entries(valor.porEmpresa)
      .map(([id, valores]) => `<b>${escaparHtml(nomes.get(id) ?? '(empresa removida)')}</b>: ${dizer(valores)}`)
      .join('<br/>')
  // The cut comes before blank items are dropped, so the limit counts stored items. With 33 items
  // of which two among the first 30 are blank, the heading says 33, 28 lines follow and the last
  // one says 3 more.
  const linhas = valor.itens.slice(0, ITENS_NO_TERMO).flatMap(({ valores }) => dizer(valores) || [])
  // Zero or negative for lists within the limit, and then no closing line is added.
  const aMais = valor.itens.length - ITENS_NO_TERMO
  return [
    `<b>${quantidadeComNome(valor.itens.length, 'item', 'itens')}</b>`,
    ...linhas.map(linha => `• ${linha}`),
    ...(aMais > 0 ? [`… e mais ${aMais} (a lista inteira está no sistema)`] : []),
  ].join('<br/>')
}

export interface AssinanteDoTermo {
  nome: string
  papel: string
}

/**
 * Asks only for the fields the paper uses, so a full `ResumoDaImplantacao` or a small test object
 * will do. `emitidoEm` is passed on without being looked at.
 */
export interface PedidoDoTermo {
  resumo: Pick<ResumoDaImplantacao, 'orgNome' | 'iniciadaEm' | 'pctGeral' | 'setores'>
  setores: RespostasDasAreas
  aplicacoes: readonly Pick<AplicacaoDaImplantacao, 'rotulo' | 'motivo' | 'situacao' | 'itens'>[]
  assinantes: readonly AssinanteDoTermo[]
  marca: MarcaDoPapel
  emitidoEm?: unknown
}

/**
 * Builds one table row, already escaped, with the question, the answer, and who gave it and when.
 */
function linhaDaPergunta(pergunta: PerguntaDaImplantacao, resposta: RespostaGravada, nomes: Nomes): string {
  const { naoSei, nota, em, por, porNome } = resposta
  const naoSabe = `<i>Não sabe — ver com o contador</i>${nota ? `: ${textoEscapadoEmHtml(nota)}` : ''}`
  // "Don't know" wins over a value kept from before, and that value is not printed, whereas the
  // screen shows it under a warning. An erased answer becomes '—', so its author and date stay on
  // record.
  const dita = naoSei ? naoSabe : respostaParaOTermo(pergunta, resposta, nomes) || '—'
  // The author is read from `por` and, when that has no name, from `porNome`.
  const quem = `${escaparHtml(por?.nome ?? porNome)}<br/><span class="apagado">${escaparHtml(dataHoraBr(em))}</span>`
  return `<tr><td>${escaparHtml(pergunta.titulo)}</td><td>${dita}</td><td>${quem}</td></tr>`
}

function secaoDaArea(
  { id, rotulo }: (typeof areasDaImplantacao)[number],
  { resumo, setores }: PedidoDoTermo,
  nomes: Nomes,
): string {
  // An area that the summary lacks is treated as 'vermelho' with 0 of 0 required, so the section
  // is still printed.
  const area = resumo.setores?.[id]
  // Rows follow the order of the questionnaire. A question without an answer gets no row and shows
  // up only if the summary lists it in `faltam`.
  const linhas = perguntasDaArea(id).flatMap(pergunta => {
    const resposta = setores[id]?.[pergunta.id]
    return resposta ? linhaDaPergunta(pergunta, resposta, nomes) : []
  })
  const colunas = [
    { cabecalho: 'Pergunta', largura: '30%' },
    { cabecalho: 'Resposta' },
    { cabecalho: 'Quem e quando', largura: '20%' },
  ]
  // The summary keeps ids, and those that the questionnaire does not know are dropped, so the note
  // never has an empty title.
  const faltam = (area?.faltam ?? []).flatMap(falta => perguntaPorId(falta)?.titulo ?? [])
  // Built even when nothing is missing, but placed on the paper only if `faltam` has titles.
  const oQueFalta = `<b>Falta responder ou completar:</b> ${faltam.map(escaparHtml).join('; ')}.`
  const titulo = [
    `${rotulo} — ${ESTADOS_DA_AREA[area?.estado ?? 'vermelho']}`,
    `${area?.respondidas ?? 0} de ${area?.obrigatorias ?? 0} obrigatórias`,
    ...(area?.conferidoEm ? [`conferida em ${diaBr(area.conferidoEm)}`] : []),
  ].join(' · ')
  return secaoDoPapel(
    titulo,
    (linhas.length ? tabelaDoPapel(colunas, linhas) : '<p class="apagado">Nenhuma resposta.</p>') +
      (faltam.length ? notaDoPapel(oQueFalta, 'atencao') : ''),
  )
}

/**
 * One item in any of these states is enough to list its record as pending. 'aplicada' and 'igual'
 * are not here, so a record with only those is left out.
 */
const PENDENTES: readonly SituacaoDoItem[] = ['aguardando', 'do-contador', 'documento-repetido']

/**
 * Gives an empty string when nothing is pending, so the section disappears with its title.
 */
function pendencias(aplicacoes: PedidoDoTermo['aplicacoes']): string {
  const linhas = aplicacoes.flatMap(({ rotulo, motivo, situacao, itens }) => {
    const tem = (qual: SituacaoDoItem) => itens.some(item => item.situacao === qual)
    // A record on hold as a whole counts even with no items, as "Posto Centro" does in the tests.
    if (situacao !== 'espera' && !PENDENTES.some(tem)) return []
    // The order sets the priority: a record with one item at the accountant and another awaiting
    // approval is listed as being with the accountant. A stored `motivo` takes the place of all
    // three texts.
    const porque =
      (tem('do-contador') && `Com o contador (${NOME_DA_CENTRAL_CONTABIL})`) ||
      (tem('documento-repetido') && 'CNPJ ou CPF já usado em outro cadastro') ||
      'Espera aprovação'
    return `<tr><td>${escaparHtml(rotulo)}</td><td>${escaparHtml(motivo || porque)}</td></tr>`
  })
  const colunas = [{ cabecalho: 'Cadastro' }, { cabecalho: 'Situação' }]
  return linhas.length ? secaoDoPapel('Pendências para entrar no sistema', tabelaDoPapel(colunas, linhas)) : ''
}

const ESTILO = '.apagado{color:#64748b}td{vertical-align:top}'

/** Tudo o que o cliente respondeu, o que falta e o que ainda não entrou no sistema. */
export function papelDoTermo(pedido: PedidoDoTermo): Papel {
  const { resumo, setores, aplicacoes, assinantes, marca, emitidoEm } = pedido
  const total = areasDaImplantacao.length
  const conferidas = areasNoEstado(resumo, 'azul').length
  // Counts items across the applications, not records: a record with three applied fields adds
  // three.
  const quantos = (qual: SituacaoDoItem) =>
    aplicacoes.reduce((n, { itens }) => n + itens.filter(({ situacao }) => situacao === qual).length, 0)
  const esperando = quantos('aguardando')
  // Built once from the answers of all the areas, because a question in one area can refer to a
  // company or item declared in another.
  const nomes = nomesDosItens(({ id, setor }) => setores[setor]?.[id]?.valor)
  // The order here is the order on paper. Signature places are numbered from 1 in the order of the
  // signers, so the first gets the mark 'assinatura_1'.
  const corpo = [
    destaquesDoPapel([
      { rotulo: 'Implantação iniciada', valor: diaBr(resumo.iniciadaEm) || '—' },
      { rotulo: 'Preenchido', valor: `${resumo.pctGeral ?? 0}%` },
      { rotulo: 'Áreas conferidas pela Tarvo', valor: `${conferidas} de ${total}` },
      {
        rotulo: 'Campos que entraram no sistema',
        valor: String(quantos('aplicada')),
        apoio: esperando ? `${esperando} esperando aprovação` : null,
      },
    ]),
    notaDoPapel(
      `Este termo registra o que a equipe de <b>${escaparHtml(resumo.orgNome)}</b> informou pelos links de implantação do Tarvo Control: cada resposta, quem respondeu e quando, as pendências e o que a Tarvo conferiu. O nome e o e-mail de quem respondeu são os que a própria pessoa informou ao abrir o link. Senhas, certificados digitais e dados bancários não foram pedidos por este meio.`,
    ),
    ...areasDaImplantacao.map(area => secaoDaArea(area, pedido, nomes)),
    pendencias(aplicacoes),
    lugaresDeAssinatura(assinantes.map(({ nome, papel }, i) => ({ marca: `assinatura_${i + 1}`, nome, dica: papel }))),
  ]
  // The seal compares checked areas with the total and ignores percentage and pending records.
  // Colour and logo become null when the brand has none.
  return {
    relatorio: 'implantacao-termo',
    marca: { empresa: marca.empresa, cor: marca.cor ?? null, logoDataUrl: marca.logoDataUrl ?? null },
    titulo: 'Termo de conclusão da implantação',
    identificacao: resumo.orgNome,
    selo: { texto: conferidas === total ? 'Concluída' : 'Em andamento' },
    corpo: corpo.join(''),
    rodape: 'Gerado pelo Tarvo Control a partir das respostas gravadas nos links de implantação.',
    estiloExtra: ESTILO,
    tituloJanela: `Termo de conclusão — ${resumo.orgNome}`,
    emitidoEm,
    repetirTopo: true,
  }
}
