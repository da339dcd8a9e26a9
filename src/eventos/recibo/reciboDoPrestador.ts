/*
 * Builds the printable receipt for one prestador's diárias as an HTML string and hands it to
 * abrirPapel. montarReciboDoPrestador drives the work: separate helpers settle the discounts, the
 * PIX keys and the wording of the declaration, and the results meet in a single montarPapel call.
 * Amounts stay in centavos until they are formatted. Names, places and other free text placed in
 * markup written here go through e first. The helpers only read the data they receive.
 */
import type { Prestador } from '@/cadastro/prestador'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO, horaDoInstante } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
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
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml as e } from '@/data/papel/html'
import { extenso } from '@/data/texto/extenso'
import { normalizarChaveDaRemessa } from '@/financeiro/remessa/pagamentos'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import { valor } from '../noite/valores'
import { chaveQueRecebeu } from '../remessas/estadoDasDiarias'
import { type SemOReconhecimento, semOReconhecimento } from '../semOReconhecimento'
import type { PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'

export interface DadosDoRecibo {
  /** De uma pessoa só, e ao menos uma. */
  presencas: readonly PresencaDeEvento[]
  prestador: Pick<Prestador, 'nome' | 'cpf' | 'pixTipo' | 'pixChave' | 'endereco'>
  layout: Pick<IdentidadeVisual, 'nomeExibicao' | 'corPrimaria' | 'logoDataUrl' | 'slogan'>
  empresa?: Pick<Empresa, 'nome' | 'cnpj' | 'endereco'> | null
  observacao?: string
  /** O INSS do prestador é descontado no pagamento: vale para o que ainda não se pagou. */
  centralLigada: boolean
  /** As que pagaram estas diárias: o que se descontou então, e a chave que recebeu, é o que o recibo diz. */
  remessas?: readonly RemessaDeEvento[]
}

/** O que se descontou das diárias já pagas, e se das outras ainda se vai descontar. */
function descontosDoRecibo({ presencas, remessas = [], centralLigada }: DadosDoRecibo) {
  const recibos = new Map(remessas.map(({ id, recibo }) => [id, recibo]))
  const pagas = presencas.filter(({ pagamento }) => pagamento === 'pago')
  const somar = (valores: number[]) => valores.reduce((soma, um) => soma + um, 0)
  // A paid diária counts as 0 here when its remessa is not in the list, has no recibo, or has no
  // entry for that presença id, so an incomplete remessa lowers the discount instead of breaking
  // the sum.
  const descontado = somar(
    pagas.map(({ id, remessaId }) => recibos.get(remessaId ?? '')?.porPresenca[id]?.descontoCentavos ?? 0),
  )
  // Needs at least one unpaid diária besides the switch: once all are paid, the discount is
  // whatever the remessas recorded, even if the switch is on.
  const aDescontar = centralLigada && pagas.length < presencas.length
  // While a discount is still pending, the unpaid diárias are left out of the received amount,
  // since their net value is not known yet. Take two diárias of 20000, one paid with 2200
  // discounted: with the switch on, recebido is 20000 - 2200 = 17800; with it off, both count and
  // it is 40000 - 2200 = 37800.
  const recebidas = aDescontar ? pagas : presencas
  return {
    descontado,
    aDescontar,
    recebido: somar(recebidas.map(({ diariaCentavos }) => valor(diariaCentavos))) - descontado,
  }
}

/** As chaves que receberam, ou que vão receber o que ainda não se pagou. */
function chavesDoRecibo({ presencas, remessas = [], prestador }: DadosDoRecibo): string[] {
  const { pixChave: deHoje = '', pixTipo } = prestador
  const chaves = presencas.map(({ id, pagamento, remessaId }) => {
    // Holds the remessa only when the diária is paid and its remessa was found; in the other cases
    // it is falsy and today's key is used.
    const pagou = pagamento === 'pago' && remessas.find(remessa => remessa.id === remessaId)
    const chave = pagou ? chaveQueRecebeu(pagou, id, deHoje) : deHoje
    // A remessa guarda-a sem os pontos.
    return chave === normalizarChaveDaRemessa(deHoje, pixTipo) ? deHoje : chave
  })
  // The Set shows a key shared by several diárias once, in the order the presenças came. This
  // works because the stored form was first swapped for today's punctuated one; otherwise the same
  // key could appear twice. Blank keys are dropped, so the list may be empty.
  return [...new Set(chaves)].filter(Boolean)
}

export const valorPorExtensoDoRecibo = (centavos: number): string => extenso(centavos, { zeroReais: true })

/**
 * The order must match the cells built in montarReciboDoPrestador, whose total row spans the first
 * five columns. The alignments are repeated there by hand as the cen and dir classes.
 */
const COLUNAS = [
  { cabecalho: 'Data' },
  { cabecalho: 'Local' },
  { cabecalho: 'Função' },
  { cabecalho: 'Entrada', alinhamento: 'centro' as const },
  { cabecalho: 'Saída', alinhamento: 'centro' as const },
  { cabecalho: 'Valor', alinhamento: 'direita' as const },
]

/**
 * Ends in an open dash on purpose: declaracaoDo completes the sentence with how the hours were
 * obtained. It carries markup and is inserted unescaped, so keep data out of it.
 */
const DECLARACAO =
  'Declaro haver recebido o valor acima, referente à <b>prestação autônoma de serviços</b> nas datas e locais relacionados, dando plena e geral quitação. Declaro ainda que os serviços foram prestados <b>sem subordinação, sem habitualidade e sem exclusividade</b>, não configurando vínculo empregatício, e que os horários registrados correspondem à realidade — '

/**
 * The Record type forces a text for each case of SemOReconhecimento, and the key order is the
 * order in which the sentences are printed.
 */
const RESSALVAS: Record<SemOReconhecimento, string> = {
  cpf: 'o prestador digitou o CPF e foi fotografado',
  cpfSemFoto: 'o prestador digitou o CPF, sem foto',
  coordenacao: 'o horário foi lançado pela coordenação',
  saida: 'a saída foi justificada pela coordenação',
}

/** Quem assina o recibo só diz que foi reconhecido se alguma câmera o reconheceu. */
function declaracaoDo({ presencas, observacao = '' }: DadosDoRecibo): string {
  const como = presencas.map(semOReconhecimento)
  // An empty result means the diária was recognised, and 'saida' still counts because only the
  // exit was justified. With one recognised diária and two 'coordenacao', the facial wording is
  // used and " Em 2 diária(s), o horário foi lançado pela coordenação." follows it.
  const apurados = como.some(um => !um || um === 'saida')
    ? 'apurados por <b>reconhecimento facial no local da prestação</b>.'
    : '<b>registrados no local da prestação</b>.'
  const ressalvas = Object.entries(RESSALVAS).map(([qual, texto]) => {
    const quantas = como.filter(um => um === qual).length
    return quantas ? ` Em ${quantas} diária(s), ${texto}.` : ''
  })
  const obs = observacao.trim() && `<br/><br/><b>Obs.:</b> ${e(observacao.trim())}`
  return `<p>${DECLARACAO}${apurados}${ressalvas.join('')}${obs}</p>`
}

/**
 * The choice depends on a discount already made or still to come, so a fully paid receipt keeps
 * the first text even after the switch is turned off.
 */
const RODAPE = {
  comDesconto: `<b>O desconto do INSS deste prestador sai no pagamento.</b> Com a ${NOME_DA_CENTRAL_CONTABIL}, o pagamento das diárias desconta o INSS do contribuinte individual (até o teto do mês) e o valor que cai na conta é o do comprovante de pagamento; o IR e o ISS, quando devidos, o contador confirma.`,
  semDesconto:
    '<b>Este recibo não é RPA com retenção de tributos.</b> É o comprovante de execução e quitação da prestação autônoma; retenção de INSS/ISS, quando devida, depende do enquadramento da empresa e sai pelo contador.',
}

export function montarReciboDoPrestador(dados: DadosDoRecibo): string {
  const { prestador, layout, empresa } = dados
  const { descontado, aDescontar, recebido } = descontosDoRecibo(dados)
  const comDesconto = descontado > 0 || aDescontar
  // Sorts a copy, as the caller's array is readonly. The comparison is textual, so it gives date
  // order only for dates written year first.
  const presencas = dados.presencas.toSorted((a, b) => a.data.localeCompare(b.data))
  const total = presencas.reduce((soma, { diariaCentavos }) => soma + valor(diariaCentavos), 0)
  // First and last date of the sorted list; the Set merges them when equal, so one day prints
  // alone and two are joined by " a ". Both reads rely on the list not being empty.
  const dias = [...new Set([presencas[0]?.data, presencas.at(-1)?.data])].map(diaBr)
  const periodo = dias.join(' a ')
  const { nome, cpf, endereco } = prestador
  const chaves = chavesDoRecibo(dados)
  const contratante = empresa?.nome || layout.nomeExibicao || 'Contratante'
  const linhas = presencas.map(p => {
    // A recorded exit time wins over the justification; the dash is left for a diária with
    // neither.
    const saida = horaDoInstante(p.saidaEm) || (p.saidaJustificada ? 'justificada' : '—')
    return `<tr><td>${dataDoPapel(p.data)}</td><td><b>${e(p.localNome)}</b></td><td>${e(p.funcao)}</td><td class="cen">${e(horaDoInstante(p.entradaEm))}</td><td class="cen">${e(saida)}</td><td class="dir">${dinheiroDoPapel(valor(p.diariaCentavos))}</td></tr>`
  })
  const pe = `<tr><td colspan="5">Total — ${presencas.length} diária(s)</td><td class="dir">${dinheiroDoPapel(total)}</td></tr>`
  const pessoa = [
    `<b>${e(nome)}</b>${cpf ? ` · CPF ${e(cpf)}` : ''}`,
    chaves.length > 0 && `${chaves.length > 1 ? 'Chaves' : 'Chave'} PIX: ${e(chaves.join(', '))}`,
    endereco && e(endereco),
  ]
  const doCnpj = empresa?.cnpj && `CNPJ ${empresa.cnpj}`
  // The label of the total changes with comDesconto, because "Valor recebido" would be untrue for
  // a gross amount. False blocks are filtered out before joining, or the word "false" would be
  // printed. The footer claims facial biometrics only if no diária has an exception, which is
  // stricter than the declaration: a single 'saida' removes it here.
  return montarPapel({
    relatorio: 'recibo-prestador',
    marca: {
      empresa: empresa?.nome || layout.nomeExibicao || 'Serviços',
      cor: layout.corPrimaria,
      logoDataUrl: layout.logoDataUrl,
      sublinha:
        [doCnpj, empresa?.endereco].filter(Boolean).join('\n') ||
        layout.slogan ||
        'Serviços especializados para eventos',
    },
    titulo: 'Recibo de prestação de serviço',
    identificacao: periodo,
    selo: { texto: 'Quitação', cor: '#059669' },
    corpo: [
      destaquesDoPapel([
        {
          rotulo: comDesconto ? 'Valor das diárias (antes do desconto do INSS)' : 'Valor recebido',
          valor: dinheiroDoPapel(total),
          apoio: valorPorExtensoDoRecibo(total),
        },
        ...(descontado > 0
          ? [
              { rotulo: 'INSS descontado', valor: dinheiroDoPapel(descontado) },
              { rotulo: 'Valor recebido', valor: dinheiroDoPapel(recebido), apoio: valorPorExtensoDoRecibo(recebido) },
            ]
          : []),
        { rotulo: 'Diárias', valor: String(presencas.length), apoio: periodo },
        { rotulo: 'Prestador', valor: nome, apoio: cpf ? `CPF ${cpf}` : undefined },
      ]),
      aDescontar &&
        notaDoPapel(
          'O desconto do INSS do prestador é feito no pagamento e aparece no comprovante de pagamento: o valor que cai na conta é o deste número menos esse desconto.',
        ),
      secaoDoPapel('Dados do prestador', `<p>${pessoa.filter(Boolean).join('<br/>')}</p>`),
      secaoDoPapel('Serviços prestados', tabelaDoPapel(COLUNAS, linhas, pe)),
      declaracaoDo(dados),
      assinaturasDoPapel([
        { rotuloVazio: cpf ? `${nome} — CPF ${cpf}` : nome, dicaVazio: ' ' },
        { rotuloVazio: `${contratante} — contratante`, dicaVazio: ' ' },
      ]),
    ]
      .filter(Boolean)
      .join(''),
    rodape: `${comDesconto ? RODAPE.comDesconto : RODAPE.semDesconto} Emitido por ${e(empresa?.nome || layout.nomeExibicao)} em ${dataHoraBr(agoraEmISO())}, a partir dos registros de presença${presencas.some(semOReconhecimento) ? '' : ' por biometria facial'}.`,
    densidade: densidadePelasLinhas(presencas.length + 4),
    tituloJanela: `Recibo — ${nome} ${periodo}`,
  })
}

export const abrirReciboDoPrestador = (dados: DadosDoRecibo): string | null =>
  abrirPapel(montarReciboDoPrestador(dados), 'o recibo')
