/*
 * Produces two printable papers as HTML strings, the EPI record and the material return list, and
 * opens them. The builders papelDaFichaDeEpi and papelDaDevolucao do no reading: they turn a
 * request into cells, sections and signature blocks and pass these to montarPapel. The open
 * functions wrap them, and for the record the signature drawings are fetched first and handed over
 * as a map keyed by document. Both openers answer null or a message to show. devolucaoDaLinha and
 * provaDaLinha are exported so the screen table can use the same phrases.
 */
import type { Dia } from '@/data/calendario/dias'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import {
  assinaturasDoPapel,
  dataDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  notaDoPapel,
  secaoDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { ehImagemEmDados, escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type ColunaDeRegistros, comApoio, letraMiuda, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { lerDesenhoDaAssinatura } from '../comprovar/comprovante'
import type { PosseComPosto } from '../dados/quemTemOQue'
import { dataDoAlmox, dataHoraDoAlmox, quantidadeComUnidade } from '../itens/textosDoItem'
import type { LinhaDaFichaDeEpi } from '../saldos/fichaDeEpi'
import { rotuloDoMotivo } from '../saldos/vocabulario'
import { textoDaFichaDeEpi } from './textoDaFicha'

/**
 * Everything but the name is optional, and a field left null, undefined or empty is omitted from
 * the identification block.
 */
export interface PessoaNoPapel {
  nome: string
  matricula?: string | null
  cpf?: string | null
  cargo?: string | null
  admissao?: Dia | null
  postoNome?: string | null
}

interface PapelDaPessoa {
  pessoa: PessoaNoPapel
  marca: MarcaDoPapel
  hoje: Dia
  emitidoPor: string
}

export interface PedidoDaFicha extends PapelDaPessoa {
  /**
   * Printed in the order received, with no sorting or filtering here, so the caller decides which
   * deliveries appear.
   */
  linhas: readonly LinhaDaFichaDeEpi[]
  incluiUniformes: boolean
}

export interface PedidoDaDevolucao extends PapelDaPessoa {
  /** Trabalha por diária: o que se lhe cede é para o serviço. */
  prestador: boolean
  /**
   * May include personal items even for a prestador; papelDaDevolucao removes them before
   * printing.
   */
  posse: readonly PosseComPosto[]
}

/**
 * These classes are referred to by name in the HTML strings below, so renaming one here without
 * changing those strings silently loses its styling.
 */
const ESTILO =
  '.rubrica{display:block;height:9mm;max-width:32mm;object-fit:contain}.vencida{color:#b91c1c;font-weight:600}' +
  '.por-assinar{border-bottom:.25mm solid #334155}' +
  '.caixa{display:inline-block;width:3mm;height:3mm;margin-right:1mm;border:.3mm solid #475569;vertical-align:-.4mm}' +
  '.marcar{white-space:nowrap}'

function identificacao({ nome, matricula, cpf, cargo, admissao, postoNome }: PessoaNoPapel, rotulo: string): string {
  const campos = [
    { rotulo, valor: nome, apoio: matricula && `Matrícula ${matricula}` },
    { rotulo: 'CPF', valor: cpf },
    { rotulo: 'Função', valor: cargo, apoio: admissao && `Admissão em ${dataDoPapel(admissao)}` },
    { rotulo: 'Posto', valor: postoNome },
  ]
  // Drops fields without a value together with their supporting text: without a cargo, the
  // admission date is not printed either. Writing valor again narrows its type to a non-empty
  // string.
  return destaquesDoPapel(campos.flatMap(campo => (campo.valor ? { ...campo, valor: campo.valor } : [])))
}

/**
 * The leading space lets the sentence be glued straight after the footer text, and an empty name
 * adds nothing.
 */
const emitidaPor = (nome: string): string => (nome ? ` Emitida por ${nome}.` : '')
const texto = (valor: string | null | undefined): string => escaparHtml(valor || '—')
/**
 * The phrase is escaped on both paths, so callers must pass plain text, not HTML.
 */
const vencida = (frase: string, passou: boolean): string =>
  passou ? `<span class="vencida">${escaparHtml(frase)}</span>` : escaparHtml(frase)

/** "2 pares em 10/03/2026", ou quanto já voltou; e o que se perdeu. */
export function devolucaoDaLinha(linha: LinhaDaFichaDeEpi): string {
  const { quantidade, quantidadeDevolvida, quantidadePerdida, unidade, devolvidoEm, repostoEm } = linha
  const voltou = quantidadeComUnidade(quantidadeDevolvida, unidade)
  // Names the quantity only when part of the delivery was lost. With 1 lost out of 2 the phrase
  // starts with that quantity; with 2 out of 2 it is just "Extraviado".
  const perdeuSe =
    quantidadePerdida < quantidade ? `${quantidadeComUnidade(quantidadePerdida, unidade)} extraviado` : 'Extraviado'
  // A return with no devolvidoEm is worded as partial, so 1 of 2 back without that date ends in
  // "(parcial)". A loss is mentioned only once repostoEm is set. Both parts can apply, and are
  // then joined by a dot.
  const partes = [
    quantidadeDevolvida > 0 && (devolvidoEm ? `${voltou} em ${dataDoAlmox(devolvidoEm)}` : `${voltou} (parcial)`),
    repostoEm && `${perdeuSe}, reposto em ${dataDoAlmox(repostoEm)}`,
  ]
  return partes.filter(Boolean).join(' · ') || '—'
}

/**
 * Yields null when there is no face confirmation, which lets callers chain their own fallback
 * after it.
 */
export const provaDaLinha = ({ rostoEm }: LinhaDaFichaDeEpi): string | null =>
  rostoEm && `confirmado pelo rosto em ${dataHoraDoAlmox(rostoEm)}`

/**
 * The empty span keeps the height of a signature and has a bottom border, leaving a line to sign
 * by hand on the printed sheet.
 */
const POR_ASSINAR = `<span class="rubrica por-assinar"></span>${letraMiuda('sem assinatura eletrônica')}`

/**
 * Signed rows print the drawing, if there is one, above the signer's name. Unsigned rows print the
 * face confirmation, and only when that is missing too do they get the line to sign on.
 */
function celulaDaAssinatura(linha: LinhaDaFichaDeEpi, desenhos: ReadonlyMap<string, string | null>): string {
  const desenho = desenhos.get(linha.documentoId)
  if (!linha.temAssinatura) return letraMiuda(provaDaLinha(linha)) || POR_ASSINAR
  // The drawing is written into the src attribute as it is, so ehImagemEmDados must accept it
  // first. When it is refused or absent, the name alone remains in the cell.
  const imagem = ehImagemEmDados(desenho) ? `<img class="rubrica" src="${desenho}" alt="assinatura"/>` : ''
  return imagem + letraMiuda(linha.assinadoPor)
}

/**
 * A function rather than a constant because the last column needs the drawings of this particular
 * print.
 */
const colunasDaFicha = (
  desenhos: ReadonlyMap<string, string | null>,
): readonly ColunaDeRegistros<LinhaDaFichaDeEpi>[] => [
  { cabecalho: 'Data', celula: ({ data }) => dataDoPapel(data) },
  { cabecalho: 'Comprovante', celula: ({ numero }) => texto(numero) },
  { cabecalho: 'Item', largura: '17%', celula: ({ item }) => texto(item) },
  { cabecalho: 'Tam.', celula: ({ tamanho }) => texto(tamanho) },
  {
    cabecalho: 'Qtd.',
    alinhamento: 'direita',
    celula: ({ quantidade, unidade }) => escaparHtml(quantidadeComUnidade(quantidade, unidade)),
  },
  {
    cabecalho: 'CA registrado',
    // With no CA the cell is a dash, and any validity or consultation date is left out with it.
    celula: ({ ca, caValidade, caConsultadoEm }) =>
      ca
        ? comApoio(
            ca,
            caValidade && `validade ${dataDoPapel(caValidade)}`,
            caConsultadoEm && `consultado em ${dataDoPapel(caConsultadoEm)}`,
          )
        : '—',
  },
  { cabecalho: 'Motivo', celula: ({ motivo }) => texto(rotuloDoMotivo('saida', motivo)) },
  { cabecalho: 'Orientação por', celula: ({ orientacaoPor }) => texto(orientacaoPor) },
  {
    cabecalho: 'Próxima troca',
    // The word "(vencida)" is added to the date as well as the red style, so the delay can still
    // be read on a black-and-white print.
    celula: ({ proximaTroca, trocaVencida }) =>
      proximaTroca ? vencida(dataDoPapel(proximaTroca) + (trocaVencida ? ' (vencida)' : ''), trocaVencida) : '—',
  },
  {
    cabecalho: 'Devolvido',
    // The condition goes below as supporting text only when something was returned; false leaves
    // it out. An unrecorded condition prints as "bom", as on screen.
    celula: linha =>
      comApoio(devolucaoDaLinha(linha), linha.quantidadeDevolvida > 0 && (linha.estadoNaDevolucao ?? 'bom')),
  },
  { cabecalho: 'Assinatura', largura: '13%', celula: linha => celulaDaAssinatura(linha, desenhos) },
]

/**
 * Needs the drawings already loaded. A document missing from the map does not stop the paper: its
 * signed rows simply show the name without an image.
 */
export function papelDaFichaDeEpi(pedido: PedidoDaFicha, desenhos: ReadonlyMap<string, string | null>): string {
  const { pessoa, linhas, incluiUniformes, marca, hoje, emitidoPor } = pedido
  const declaracao =
    'O colaborador declara ter recebido gratuitamente os equipamentos acima, ter sido orientado sobre o uso adequado, a guarda e a conservação, e comprometer-se a comunicar qualquer dano, extravio ou alteração que os torne impróprios para uso (NR-6, item 6.6.1).'
  // The body pieces are joined in reading order, so the declaration's "equipamentos acima" relies
  // on the table coming before it. An empty list prints a note in place of the table but keeps the
  // declaration and the signature blocks. Density is computed from the row count plus 4, so 10
  // deliveries are passed as 14.
  return montarPapel({
    relatorio: 'almox-ficha-epi',
    marca,
    titulo: 'Ficha de controle de EPI',
    identificacao: pessoa.nome,
    selo: { texto: `Emitida em ${dataDoPapel(hoje)}` },
    corpo: [
      identificacao(pessoa, 'Colaborador'),
      secaoDoPapel(
        incluiUniformes ? 'Fornecimento de EPI e uniformes' : 'Fornecimento de EPI',
        linhas.length
          ? tabelaDeRegistros(colunasDaFicha(desenhos), linhas, '')
          : notaDoPapel('Nenhuma entrega registrada para este colaborador.'),
      ),
      notaDoPapel(escaparHtml(`${textoDaFichaDeEpi(linhas)} ${declaracao}`)),
      assinaturasDoPapel([
        { rotuloVazio: pessoa.nome, dicaVazio: 'colaborador — ciência desta ficha' },
        { rotuloVazio: 'Responsável pelo almoxarifado', dicaVazio: 'assinatura, nome e cargo' },
      ]),
    ].join(''),
    rodape: escaparHtml(
      `Registro eletrônico do fornecimento de Equipamento de Proteção Individual, previsto na NR-6, itens 6.5.1 "d" e 6.5.1.1 (Portaria MTP nº 2.175/2022): o sistema guarda cada entrega com data, item, CA, quantidade e assinatura do trabalhador, e emite este relatório a qualquer tempo.${emitidaPor(emitidoPor)}`,
    ),
    tituloJanela: `Ficha de EPI — ${pessoa.nome}`,
    densidade: densidadePelasLinhas(linhas.length + 4),
    orientacao: 'paisagem',
    estiloExtra: ESTILO,
  })
}

/**
 * Draws an empty box before each option for marking by hand. Options enter the HTML unescaped, so
 * they should remain fixed text like the ones used below.
 */
const marcar = (...opcoes: string[]): string =>
  opcoes.map(opcao => `<span class="marcar"><span class="caixa"></span>${opcao}</span>`).join(' ')

/**
 * For a prestador the "Tipo" entry becomes false, which the table accepts as no column. The last
 * three columns ignore the row and print blanks to fill in on paper.
 */
const colunasDaDevolucao = (prestador: boolean): readonly (ColunaDeRegistros<PosseComPosto> | false)[] => [
  { cabecalho: 'Item', largura: '24%', celula: ({ itemNome }) => texto(itemNome) },
  { cabecalho: 'Tam.', celula: ({ tamanho }) => texto(tamanho) },
  !prestador && {
    cabecalho: 'Tipo',
    // Anything that is not a loan falls under "Uniforme / EPI", consumables included.
    celula: ({ natureza }) => (natureza === 'emprestimo' ? 'Empréstimo' : 'Uniforme / EPI'),
  },
  {
    cabecalho: prestador ? 'Com o prestador' : 'Com a pessoa',
    alinhamento: 'direita',
    celula: ({ comEle, unidade }) => escaparHtml(quantidadeComUnidade(comEle, unidade)),
  },
  { cabecalho: 'Entregue em', celula: ({ ultimaEntrega }) => dataDoPapel(ultimaEntrega) },
  { cabecalho: 'Devolver até', celula: ({ devolverAte, atrasado }) => vencida(dataDoPapel(devolverAte), atrasado) },
  { cabecalho: 'Devolvido', celula: () => marcar('sim', 'não') },
  { cabecalho: 'Estado', celula: () => marcar('bom', 'danificado') },
  {
    cabecalho: 'Não devolvido — motivo',
    largura: '20%',
    celula: () => 'motivo: ____________<br/>extravio comunicado em ___/___/______',
  },
]

/** O que muda no papel de quem trabalha por diária. */
const FRASES_DA_DEVOLUCAO = {
  prestador: {
    titulo: 'Termo de devolução de material',
    oQue: 'o termo de devolução',
    rotulo: 'Prestador',
    secao: 'Material cedido ao prestador para o serviço',
    vazio: 'Não há material registrado em poder do prestador.',
    instrucao:
      'Confira cada item cedido para a prestação do serviço, na presença do prestador, e marque o que foi devolvido e em que estado. O que não voltar fica registrado com o motivo e a data em que o extravio foi comunicado. Depois, registre a devolução no sistema.',
    dica: 'prestador — devolvi o material marcado acima',
    para: 'o prestador',
  },
  pessoa: {
    titulo: 'Checklist de devolução de material',
    oQue: 'o checklist de devolução',
    rotulo: 'Colaborador',
    secao: 'Material em poder do colaborador',
    vazio: 'Não há material registrado em poder deste colaborador.',
    instrucao:
      'Confira cada peça na presença do colaborador e marque o que foi devolvido e em que estado. O que não voltar fica registrado com o motivo e a data em que o extravio foi comunicado. Depois, registre a devolução no sistema: só o lançamento tira o item da ficha.',
    dica: 'colaborador — devolvi o material marcado acima',
    para: 'a pessoa',
  },
}

/**
 * Shared by the builder and the opener, so the title on the paper and the name given to abrirPapel
 * come from the same set of phrases.
 */
const frasesPara = (prestador: boolean) => FRASES_DA_DEVOLUCAO[prestador ? 'prestador' : 'pessoa']

export function papelDaDevolucao({ pessoa, prestador, posse, marca, hoje, emitidoPor }: PedidoDaDevolucao): string {
  const frases = frasesPara(prestador)
  // A prestador's paper leaves out personal items; for other people every balance received is
  // listed. Given a loan, a personal item and a consumable, the prestador gets two rows and the
  // others three. Quantities are not checked here, so balances already at zero must be removed by
  // the caller.
  const linhas = posse.filter(({ natureza }) => !prestador || natureza !== 'pessoal')
  return montarPapel({
    relatorio: 'almox-devolucao',
    marca,
    titulo: frases.titulo,
    identificacao: pessoa.nome,
    selo: { texto: `Posição em ${dataDoPapel(hoje)}` },
    corpo: [
      identificacao(pessoa, frases.rotulo),
      secaoDoPapel(
        frases.secao,
        linhas.length ? tabelaDeRegistros(colunasDaDevolucao(prestador), linhas, '') : notaDoPapel(frases.vazio, 'ok'),
      ),
      notaDoPapel(escaparHtml(frases.instrucao)),
      assinaturasDoPapel([
        { rotuloVazio: pessoa.nome, dicaVazio: frases.dica },
        { rotuloVazio: 'Responsável pelo almoxarifado', dicaVazio: 'recebi e conferi o material marcado acima' },
      ]),
    ].join(''),
    rodape: escaparHtml(
      `Lista gerada a partir das entregas e devoluções registradas no almoxarifado (entregue − devolvido) para ${frases.para}.${emitidaPor(emitidoPor)}`,
    ),
    tituloJanela: `${frases.titulo} — ${pessoa.nome}`,
    densidade: densidadePelasLinhas(linhas.length + 4),
    orientacao: 'paisagem',
    estiloExtra: ESTILO,
  })
}

/** Chama-se no clique: a janela se abre antes de os desenhos das assinaturas chegarem. Responde o que não deu certo. */
export async function abrirFichaDeEpi(pedido: PedidoDaFicha): Promise<string | null> {
  // Must run before the first await. Browsers tie permission to open a window to the user's click,
  // and a call made after the drawings arrive may be blocked. When the paper opens on the same
  // screen, no window is needed and null is passed on.
  const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
  try {
    const assinadas = pedido.linhas.filter(({ temAssinatura }) => temAssinatura)
    // One document can hold several rows, so the Set makes each drawing be read once: three signed
    // rows from two documents cause two reads.
    const documentos = [...new Set(assinadas.map(({ documentoId }) => documentoId))]
    // The reads run in parallel, and a single rejection rejects them all, so the record is not
    // printed with only some of its drawings.
    const desenhos = await Promise.all(documentos.map(async id => [id, await lerDesenhoDaAssinatura(id)] as const))
    return abrirPapel(papelDaFichaDeEpi(pedido, new Map(desenhos)), 'a ficha de EPI', janela)
  } catch (erro) {
    // Closes the tab opened in advance, which would otherwise stay blank in front of the user.
    janela?.close()
    // Removes one final full stop from the error message, since the sentence adds its own; "Sem
    // rede." does not end in two.
    return `Não consegui ler as assinaturas desta ficha: ${(erro as Error).message.replace(/\.$/, '')}.`
  }
}

/**
 * There is nothing to await here, so the window can be opened within the click by abrirPapel
 * itself, and the answer comes back directly instead of through a promise.
 */
export const abrirDevolucaoDeMaterial = (pedido: PedidoDaDevolucao): string | null =>
  abrirPapel(papelDaDevolucao(pedido), frasesPara(pedido.prestador).oQue)
