/*
 * Builds the printable sheet for equipment leaving a post or received into custody, and opens it
 * in a window. The stored record supplies the lines, totals and code, so a reprint shows what was
 * issued; the caller may override only the planned date and the person responsible. Items are
 * grouped by destination, each group becomes a section, and the sections are handed by name to the
 * body builder. Custody and removal share one layout, and the record's type picks the wording
 * throughout.
 */
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { abrirPapel } from '@/data/papel/abrir'
import {
  assinaturasDoPapel,
  dataDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, negrito, textoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type ColunaDeRegistros, comApoio, letraMiuda, linhaDoRegistro } from '@/data/papel/tabelaDeRegistros'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import type { DestinoNoPapel, ItemDoPapel, PapelDeDesmobilizacao } from '../tipos'
import { type MotivoSemAssinatura, motivosSemAssinatura } from './registroDoPapel'

/**
 * One key serves both kinds of paper; what differs is the text key asked for under it.
 */
const TIPO = 'desmobilizacao-custodia'
const TRACO = '—'

/** Na ordem em que saem no papel. */
const GRUPOS: Readonly<Record<DestinoNoPapel, { titulo: string; explica: string }>> = {
  recolher: {
    titulo: '1. Recolher para o almoxarifado',
    explica: 'Equipamento da empresa. Sai do posto e volta para o estoque.',
  },
  'devolver-cliente': {
    titulo: '2. Devolver ao cliente',
    explica:
      'Equipamento do CLIENTE que estava sob nossa guarda. A assinatura dele nesta folha é a prova da devolução.',
  },
  'devolver-locador': {
    titulo: '3. Devolver ao locador',
    explica: 'Locado de terceiro: devolver e encerrar a locação, senão a mensalidade continua correndo.',
  },
  'com-pessoas': {
    titulo: '4. Está com a equipe — cobrar ANTES do último dia',
    explica: 'Não está no posto: está com quem trabalha nele. Depois do acerto de contas, não volta.',
  },
  'em-terceiros': {
    titulo: '5. Está na assistência — não esquecer de buscar',
    explica: 'Saiu do posto para conserto e não voltou. Quem desmobiliza sem buscar, perde.',
  },
  custodia: {
    titulo: 'Equipamento recebido em guarda',
    explica: 'Propriedade do contratante. A partir desta data, a empresa responde pela guarda.',
  },
}

/**
 * The last column must stay the money one, because the group footer puts its total there. Widths
 * are left off the equipment column, which takes what remains.
 */
const COLUNAS: readonly ColunaDeRegistros<ItemDoPapel>[] = [
  { cabecalho: '✓', alinhamento: 'centro', largura: '4%', celula: () => '☐' },
  { cabecalho: 'Patrimônio', largura: '14%', celula: ({ patrimonio }) => negrito(patrimonio) },
  {
    cabecalho: 'Equipamento',
    // Filtering first avoids a stray space when only the brand or only the model is known.
    celula: ({ categoria, marca, modelo }) => comApoio(categoria, [marca, modelo].filter(Boolean).join(' ')),
  },
  { cabecalho: 'Série / nº', largura: '14%', celula: ({ serie }) => escaparHtml(serie || TRACO) },
  { cabecalho: 'Estado', largura: '10%', celula: ({ condicao }) => escaparHtml(condicao || TRACO) },
  { cabecalho: 'Onde está', largura: '15%', celula: ({ onde }) => escaparHtml(onde || TRACO) },
  {
    cabecalho: 'Aquisição',
    alinhamento: 'direita',
    largura: '12%',
    // Zero is drawn as a dash just like a missing value, so an item without a price doesn't look
    // as if it were worth nothing.
    celula: ({ valorCentavos }) =>
      valorCentavos ? dinheiroDoPapel(valorCentavos) : `<span style="color:#64748b">${TRACO}</span>`,
  },
]

/**
 * The footer label spans all columns but the last: with seven columns the colspan is 6 and the
 * total lands under the price. Adding a column to COLUNAS adjusts this by itself.
 */
function secaoDoGrupo(destino: DestinoNoPapel, itens: readonly ItemDoPapel[]): string {
  const { titulo, explica } = GRUPOS[destino]
  const total = dinheiroDoPapel(somaDe(itens, ({ valorCentavos }) => valorCentavos))
  const pe = `<tr><td colspan="${COLUNAS.length - 1}">${itens.length} item(ns)</td><td class="dir">${total}</td></tr>`
  return secaoDoPapel(
    `${titulo} (${itens.length})`,
    letraMiuda(explica) + tabelaDoPapel(COLUNAS, itens.map(linhaDoRegistro(COLUNAS)), pe),
  )
}

/**
 * The date comes as an argument instead of being read from the record, since the caller may have
 * overridden it. Removal adds client and rented values into one figure: 98000 and 20000 cents show
 * as 118000.
 */
function destaques(doc: PapelDeDesmobilizacao, dataPrevista: string | undefined): string {
  const { tipo, postoNome, clienteNome, totalItens, emitidoEm } = doc
  const { totalEmpresaCentavos, totalClienteCentavos, totalLocadoCentavos } = doc
  const posto = { rotulo: 'Posto', valor: postoNome, apoio: clienteNome }
  return destaquesDoPapel(
    tipo === 'custodia'
      ? [
          posto,
          { rotulo: 'Itens recebidos', valor: `${totalItens}` },
          {
            rotulo: 'Valor declarado',
            valor: dinheiroDoPapel(totalClienteCentavos),
            apoio: 'informado pelo contratante',
          },
          { rotulo: 'Recebido em', valor: diaBr(emitidoEm) },
        ]
      : [
          posto,
          { rotulo: 'Itens a recolher', valor: `${totalItens}` },
          { rotulo: 'Nosso', valor: dinheiroDoPapel(totalEmpresaCentavos), apoio: 'valor de aquisição' },
          {
            rotulo: 'Do cliente / locado',
            valor: dinheiroDoPapel(totalClienteCentavos + totalLocadoCentavos),
            apoio: 'a devolver',
          },
          { rotulo: 'Recolhimento', valor: dataPrevista ? dataDoPapel(dataPrevista) : 'a combinar' },
        ],
  )
}

/**
 * hasOwn keeps inherited names such as 'toString' from passing as reasons. An absent reason is
 * treated as 'outro', and an unknown one gets the general phrase.
 */
const rotuloDaRecusa = (motivo = 'outro'): string =>
  Object.hasOwn(motivosSemAssinatura, motivo)
    ? motivosSemAssinatura[motivo as MotivoSemAssinatura]
    : 'Sem assinatura do contratante'

/** No lugar da assinatura que ninguém deu. */
function registroDaRecusa(doc: PapelDeDesmobilizacao): string {
  // An empty string makes the section vanish for papers in any other situation.
  if (doc.situacao !== 'recusado') return ''
  const { recusaMotivo, recusaDetalhe, recusaPresentes, recusaComunicadoPor: canal, recusaEm, recusaPorNome } = doc
  const presentes = recusaPresentes ? `, na presença de ${recusaPresentes}` : ''
  // The pieces are joined as plain text and escaped once, when the note is assembled; escaping
  // them here as well would print the entities. The leading space separates this from the bold
  // label.
  const registro = ` Registrado em ${dataHoraBr(recusaEm) || TRACO} por ${recusaPorNome || TRACO}${presentes}. ${recusaDetalhe ? `${recusaDetalhe}. ` : ''}`
  // The channel is stored data and is escaped at this point, while the other branch is fixed
  // markup whose bold tags must survive. That is why this value is not escaped again below.
  const comunicado = canal
    ? escaparHtml(`Esta lista foi comunicada ao contratante por ${canal}.`)
    : '<b>Falta comunicar esta lista ao contratante por um canal com rastro</b> (e-mail, protocolo ou AR): sem isso, o registro vale só internamente.'
  return notaDoPapel(`${negrito(`${rotuloDaRecusa(recusaMotivo)}.`)}${escaparHtml(registro)}${comunicado}`, 'atencao')
}

/**
 * Cancellation changes both the wording and the tone of the note, while a reprint only adds a
 * sentence. The version text is escaped as a whole because it carries the issuer's name.
 */
function identidade(doc: PapelDeDesmobilizacao, reimpressao: boolean | undefined): string {
  const { codigo, versao, substituiId, emitidoEm, emitidoPorNome, situacao } = doc
  const cancelado = situacao === 'cancelado'
  const dela = ` · versão ${versao}${substituiId ? ' (substitui uma versão anterior)' : ''} · emitido em ${dataHoraBr(emitidoEm)} por ${emitidoPorNome || TRACO}. Esta lista está congelada: reimprimir traz exatamente estas linhas.`
  return notaDoPapel(
    `Documento ${negrito(codigo)}${escaparHtml(dela)}${reimpressao ? ' <b>Esta é uma reimpressão.</b>' : ''}${cancelado ? ' <b>Este documento foi cancelado.</b>' : ''}`,
    cancelado ? 'atencao' : 'neutro',
  )
}

export interface ImpressaoDoPapel {
  doc: PapelDeDesmobilizacao
  marca: MarcaDoPapel
  /** Ausentes, valem os que o papel guardou. */
  dataPrevista?: string
  responsavel?: string
  /**
   * Affects only the identification note; the lines and totals are the same either way.
   */
  reimpressao?: boolean
  /**
   * The time of this printing, used in the footer. The identification note shows the time of issue
   * kept in the record.
   */
  agoraMs: number
}

export function papelDeDesmobilizacao(impressao: ImpressaoDoPapel): string {
  const { doc, marca, reimpressao, agoraMs } = impressao
  // Defaults apply only when the value is undefined. An empty date passed by the caller is kept
  // and prints as 'a combinar'.
  const { dataPrevista = doc.dataPrevista, responsavel = doc.responsavel } = impressao
  const { tipo, itens, codigo, postoNome, clienteNome, totalItens, emitidoPorNome } = doc
  const custodia = tipo === 'custodia'
  const porGrupo = agruparPor(itens, ({ destino }) => destino)
  // Counts the lines held by the team, not the whole paper. It feeds the texts and also decides
  // whether the warning appears: with 0 there is none, and custody papers never show it.
  const quantidade = porGrupo.get('com-pessoas')?.length ?? 0
  const vars = { posto: postoNome, cliente: clienteNome ?? '', codigo, empresa: marca.empresa, quantidade }
  const texto = (chave: string) => textoDoPapel(TIPO, chave, vars)

  // The client declares a return only when something of theirs is in the list; otherwise they
  // merely confirm the removal. Custody is tested first because it has its own declaration.
  const declaraCliente = custodia
    ? 'declaraClienteCustodia'
    : porGrupo.has('devolver-cliente')
      ? 'declaraClienteDevolucao'
      : 'declaraClienteRetirada'
  // The chain skips empty strings as well as missing names, so the signature block always has a
  // label.
  const daEmpresa = responsavel || emitidoPorNome || 'Pela empresa'
  const doCliente = clienteNome || 'Pelo cliente'
  const papelDaEmpresa = custodia ? 'Recebimento' : 'Recolhimento'

  // Sections that don't apply are empty strings rather than missing keys. Groups follow the key
  // order of GRUPOS, not the order of the items, so moving an entry there moves it on paper while
  // the number in its title stays as written.
  const secoes = {
    destaques: destaques(doc, dataPrevista),
    alerta: !custodia && quantidade ? notaDoPapel(textoEmHtml(texto('alertaComPessoas')), 'atencao') : '',
    itens: (Object.keys(GRUPOS) as DestinoNoPapel[])
      .flatMap(destino => (porGrupo.has(destino) ? secaoDoGrupo(destino, porGrupo.get(destino)!) : []))
      .join(''),
    nota: notaDoPapel(textoEmHtml(texto(custodia ? 'guardaCustodia' : 'notaValores'))),
    recusa: registroDaRecusa(doc),
    identidade: identidade(doc, reimpressao),
    assinaturas: assinaturasDoPapel([
      {
        nome: daEmpresa,
        rotuloVazio: daEmpresa,
        cargo: papelDaEmpresa,
        dicaVazio: `${papelDaEmpresa} — ${marca.empresa}`,
        detalhes: [marca.empresa],
        declaracao: texto(custodia ? 'declaraEmpresaCustodia' : 'declaraEmpresaRecolhimento'),
      },
      {
        nome: doCliente,
        rotuloVazio: doCliente,
        cargo: custodia ? 'Entrega e declara' : 'Confere e recebe',
        dicaVazio: 'assinatura, nome legível, cargo e documento',
        declaracao: `${texto(declaraCliente)} ${texto('declaraAutorizado')}`,
      },
    ]),
  }
  // The same values given to the section texts go to the body builder, along with a way to draw a
  // single signature block from one signer.
  return montarPapel({
    relatorio: TIPO,
    marca,
    titulo: texto(custodia ? 'tituloCustodia' : 'tituloDesmobilizacao'),
    identificacao: `${postoNome} · ${codigo}`,
    selo: { texto: `${totalItens} item(ns)` },
    corpo: montarCorpoDoPapel(TIPO, secoes, vars, assinante => assinaturasDoPapel([assinante])),
    densidade: densidadePelasLinhas(totalItens + 12),
    rodape: `Emitido em ${dataHoraBr(agoraMs)}. ${escaparHtml(texto(custodia ? 'rodapeCustodia' : 'rodapeDesmobilizacao'))}`,
    tituloJanela: `${custodia ? 'Custódia' : 'Desmobilização'} — ${postoNome}`,
  })
}

/** A frase do que não deu certo, ou nulo. `janela` é a que se abriu no clique. */
export function abrirPapelDeDesmobilizacao(impressao: ImpressaoDoPapel & { janela?: Window | null }): string | null {
  // The window is split off so that only the printing data reaches the function that builds the
  // page.
  const { janela, ...dados } = impressao
  // Checked before anything is built. The window opened on the click has to be closed here, or the
  // user would be left with a blank one beside the message.
  if (!dados.doc.itens.length) {
    janela?.close()
    return 'Não há item para este papel.'
  }
  return abrirPapel(papelDeDesmobilizacao(dados), 'o documento', janela)
}
