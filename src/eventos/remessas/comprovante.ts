/*
 * Builds the printable receipt for the payments of one remessa. `papelDoComprovante` narrows the
 * remessa to the diárias that belong on the receipt and groups them into rows by receiving key.
 * The total, the INSS column and the summary by house all derive from that same set, so their
 * figures agree. `quemPagou` stands apart from this flow: it picks the company the receipt is
 * issued for, and falls back to `emissora` only when the remessa records no `cnpjPagador`.
 */
import type { Prestador } from '@/cadastro/prestador'
import type { Empresa } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import {
  dataDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import type { SeloDoPapel } from '@/data/papel/faixas'
import { escaparHtml as e } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { compararTexto } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import { empresaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import type { PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'
import {
  chaveQueRecebeu,
  diariasDe,
  foiPagaPor,
  nomeDaRemessa,
  type PresencasPorId,
  valorPagoDaDiaria,
} from './estadoDasDiarias'
import { mascararChavePix } from './linhaDoTempo'
import { resumoPorCasa } from './resumoPorCasa'

interface LinhaDoComprovante {
  nome: string
  cpf: string
  chave: string
  diarias: number
  detalhe: string
  valorCentavos: number
  descontoCentavos: number
  /**
   * True only when the remessa paid every diária in the row. With two of three paid it is false:
   * the row prints "a confirmar" and the headline says "Total" instead of "Pago".
   */
  confirmada: boolean
}

/** As que voltaram à fila, ou saíram noutra remessa, não são desta; numa cancelada, só ficam as que o banco pagou assim mesmo. */
const diariasDoComprovante = (remessa: RemessaDeEvento, presencas: PresencasPorId): PresencaDeEvento[] =>
  diariasDe(remessa.presencaIds, presencas).filter(
    diaria => foiPagaPor(remessa, diaria) || (remessa.status !== 'cancelada' && diaria.remessaId === remessa.id),
  )

/** Uma linha por chave. */
function linhasDoComprovante(
  remessa: RemessaDeEvento,
  diarias: readonly PresencaDeEvento[],
  prestadores: ReadonlyMap<string, Prestador>,
): LinhaDoComprovante[] {
  const chaveDe = (id: string, prestadorId: string) =>
    chaveQueRecebeu(remessa, id, prestadores.get(prestadorId)?.pixChave)
  // Without a key the group falls back to `prestadorId`; otherwise everyone lacking one would
  // merge into a single row under the empty string.
  return [...agruparPor(diarias, ({ id, prestadorId }) => chaveDe(id, prestadorId) || prestadorId).values()]
    .map((dela): LinhaDoComprovante => {
      // A group exists only because some diária fell into it, so the first is there. It gives the
      // row its name and CPF, even if two prestadores share the key.
      const primeira = dela[0]!
      // `||` rather than `??` for the CPF, so that an empty one on the diária also falls back to
      // the prestador's record.
      return {
        nome: primeira.prestadorNome,
        cpf: primeira.cpf || prestadores.get(primeira.prestadorId)?.cpf || '',
        chave: chaveDe(primeira.id, primeira.prestadorId),
        diarias: dela.length,
        detalhe: dela.map(({ data, localNome }) => [diaBr(data), localNome].filter(Boolean).join(' · ')).join(' · '),
        valorCentavos: dela.reduce((soma, presenca) => soma + valorPagoDaDiaria(remessa, presenca), 0),
        descontoCentavos: dela.reduce(
          (soma, { id }) => soma + (remessa.recibo?.porPresenca[id]?.descontoCentavos ?? 0),
          0,
        ),
        confirmada: dela.every(diaria => foiPagaPor(remessa, diaria)),
      }
    })
    .sort((a, b) => compararTexto(a.nome, b.nome))
}

interface DadosDoComprovante {
  remessa: RemessaDeEvento
  presencas: PresencasPorId
  prestadores: ReadonlyMap<string, Prestador>
  marca: MarcaDoPapel
  /**
   * Printed as the supporting text under the bank, so it does not appear when the remessa is
   * `semArquivo`.
   */
  contaQuePaga: string
}

/**
 * Partial on purpose: a status without an entry prints no seal, through the `?? null` where it is
 * read.
 */
const SELOS: Partial<Record<RemessaDeEvento['status'], SeloDoPapel>> = {
  paga: { texto: 'Paga', cor: '#059669' },
  cancelada: { texto: 'Cancelada', cor: '#b91c1c' },
}

/** A empresa em nome de quem sai o comprovante. Quando quem o imprime não vê a que pagou, nenhuma outra passa por ela. */
export const quemPagou = (
  { cnpjPagador }: Pick<RemessaDeEvento, 'cnpjPagador'>,
  empresas: readonly Empresa[],
  emissora: Empresa | null,
): Empresa | null | undefined => (cnpjPagador ? empresaQuePaga({ cnpj: cnpjPagador }, empresas) : emissora)

/** Nulo quando nada do que ela levava saiu por ela. */
export function papelDoComprovante(dados: DadosDoComprovante): string | null {
  const { remessa, presencas, prestadores, marca, contaQuePaga } = dados
  const { data, bancoNome, bancoCodigo, arquivo, status, pagaEm, conciliadoEm, semArquivo } = remessa
  const qual = nomeDaRemessa(remessa)
  const diarias = diariasDoComprovante(remessa, presencas)
  // Must come before the rows are examined: `every` is true on an empty list, so an empty receipt
  // would be headed "Pago" with a total of zero.
  if (!diarias.length) return null
  const linhas = linhasDoComprovante(remessa, diarias, prestadores)
  // One row with a discount is enough to open the INSS column for all. Header and cells depend on
  // this same flag; changing just one of them would shift the values under the wrong headings.
  const comDesconto = linhas.some(({ descontoCentavos }) => descontoCentavos > 0)
  const total = linhas.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  const direita = (cabecalho: string) => ({ cabecalho, alinhamento: 'direita' }) as const
  const colunas = [
    { cabecalho: 'Quem recebeu' },
    { cabecalho: 'Chave Pix' },
    { cabecalho: 'Diárias' },
    ...(comDesconto ? [direita('INSS')] : []),
    direita('Pago'),
  ]
  // These rows are raw HTML, so names, keys and details go through `e` first. The key is masked
  // before it is escaped.
  const corpo = linhas.map(
    linha =>
      `<tr><td><b>${e(linha.nome)}</b>${linha.cpf ? `<br/>CPF ${e(formatarCpf(linha.cpf))}` : ''}</td><td>${e(mascararChavePix(linha.chave))}</td><td>${e(linha.detalhe)}</td>${comDesconto ? `<td class="dir">${dinheiroDoPapel(linha.descontoCentavos)}</td>` : ''}<td class="dir">${dinheiroDoPapel(linha.valorCentavos)}${linha.confirmada ? '' : '<br/>a confirmar'}</td></tr>`,
  )
  // Fed from the diárias and not from the rows, since one row can join several dates and houses.
  const casas = resumoPorCasa(
    diarias.map(presenca => ({
      data: presenca.data,
      localNome: presenca.localNome,
      valorCentavos: valorPagoDaDiaria(remessa, presenca),
    })),
  )
  // The label spans all columns but the last, keeping the total under "Pago": 4 of 5 with INSS, 3
  // of 4 without. The count is of rows, one per key.
  const pe = `<tr><td colspan="${colunas.length - 1}">Total — ${linhas.length} pessoa(s)</td><td class="dir">${dinheiroDoPapel(total)}</td></tr>`
  // A `semArquivo` remessa shows neither bank nor file name. Absent footer parts become falsy and
  // are filtered out, so no stray " · " remains; the date prefers `pagaEm` to `conciliadoEm`.
  return montarPapel({
    relatorio: 'financeiro-eventos',
    marca,
    titulo: 'Comprovante de pagamento das diárias',
    identificacao: qual,
    selo: SELOS[status] ?? null,
    corpo: [
      destaquesDoPapel([
        { rotulo: linhas.every(({ confirmada }) => confirmada) ? 'Pago' : 'Total', valor: dinheiroDoPapel(total) },
        { rotulo: 'Pagamento', valor: dataDoPapel(data) },
        ...(semArquivo ? [] : [{ rotulo: 'Banco', valor: `${bancoNome} (${bancoCodigo})`, apoio: contaQuePaga }]),
      ]),
      notaDoPapel(e(casas.rotuloLongo)),
      secaoDoPapel('Pagamentos', tabelaDoPapel(colunas, corpo, pe)),
    ].join(''),
    rodape: [
      !semArquivo && `Arquivo ${e(arquivo)}`,
      (pagaEm || conciliadoEm) && `baixa em ${e(diaBr(pagaEm ?? conciliadoEm))}`,
    ]
      .filter(Boolean)
      .join(' · '),
    densidade: densidadePelasLinhas(linhas.length),
    tituloJanela: `Comprovante — ${qual}`,
  })
}
