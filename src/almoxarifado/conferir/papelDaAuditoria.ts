/*
 * Builds the printable page of a posto's audit and opens it. abrirPapelDaAuditoria is the way in:
 * it has papelDaAuditoria assemble the text from the session and a result already worked out, then
 * passes it to abrirPapel. The summary figures come first, followed by a note, up to four tables
 * and the places to sign. The two column sets describe the two kinds of row, expected bens and
 * unexpected readings, and secao drops any table that has no rows.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import {
  assinaturasDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  notaDoPapel,
  secaoDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, negrito } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type ColunaDeRegistros, comApoio, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { dataHoraDoAlmox } from '../itens/textosDoItem'
import type { AuditoriaDePosto, ItemEsperadoDaAuditoria, LeituraDaAuditoria } from '../tipos'
import {
  descreverInesperado,
  faltasPorTipo,
  inesperadosDaAuditoria,
  type ResultadoDaAuditoria,
  textoDoResultadoDaAuditoria,
} from './auditoria'

export interface PapelDaAuditoria {
  sessao: AuditoriaDePosto
  /**
   * Worked out by the caller from the same session. Nothing here checks that the two belong
   * together.
   */
  resultado: ResultadoDaAuditoria
  marca: MarcaDoPapel
}

/**
 * Shared by the three tables of expected bens: not found, checked and explained. A change here
 * shows in all of them.
 */
const COLUNAS: readonly ColunaDeRegistros<ItemEsperadoDaAuditoria>[] = [
  { cabecalho: 'Patrimônio', largura: '18%', celula: ({ patrimonio }) => negrito(patrimonio) },
  {
    cabecalho: 'Tipo, marca e modelo',
    // Leaves out empty parts so that no loose separator remains: type "Rádio HT", no brand and
    // model "X1" give "Rádio HT · X1". The explanation, when there is one, goes along as
    // supporting text.
    celula: ({ categoria, marca, modelo, explicacao }) =>
      comApoio([categoria, marca, modelo].filter(Boolean).join(' · '), explicacao),
  },
  { cabecalho: 'Série', largura: '20%', celula: ({ serie }) => escaparHtml(serie || '—') },
  { cabecalho: 'Visto antes', largura: '20%', celula: ({ vistoEm }) => escaparHtml(dataHoraDoAlmox(vistoEm)) },
]

/**
 * Both cells ask descreverInesperado about the same reading, one for the title and the other for
 * the detail, so the two columns agree.
 */
const INESPERADOS: readonly ColunaDeRegistros<LeituraDaAuditoria>[] = [
  { cabecalho: 'O que se leu', largura: '40%', celula: leitura => negrito(descreverInesperado(leitura).titulo) },
  { cabecalho: 'O que há de diferente', celula: leitura => escaparHtml(descreverInesperado(leitura).detalhe) },
]

/**
 * An empty list gives an empty text, so neither the heading nor the table is printed. With three
 * rows the heading reads, for example, "Não encontrados (3)".
 */
const secao = <T>(titulo: string, colunas: readonly ColunaDeRegistros<T>[], itens: readonly T[]): string =>
  itens.length ? secaoDoPapel(`${titulo} (${itens.length})`, tabelaDeRegistros(colunas, itens, '')) : ''

/**
 * Returns the assembled page as text and opens nothing. Values placed directly into markup, such
 * as the observation, are escaped first, while the line break in the note is added outside the
 * escaping so that it still works as one.
 */
function papelDaAuditoria({ sessao, resultado, marca }: PapelDaAuditoria): string {
  // fechadaEm decides whether the audit counts as concluded: it sets the seal, the wording of the
  // result and the closing hour in the footer.
  const { postoNome, abertaEm, abertaPorNome, fechadaEm, fechadaPorNome, observacao } = sessao
  // percentual may be null, and then no percentage is printed. The test is against null, so a real
  // zero still appears as "0%". The length of naoLidos also decides whether the figure and the
  // note call for attention.
  const { conferidos, naoLidos, comExplicacao, esperadosNoPosto, percentual } = resultado
  const inesperados = inesperadosDaAuditoria(resultado)
  // Each entry reads like "2 × Rádio HT". They are joined with semicolons in the note, and that
  // sentence is left out when nothing is missing.
  const faltas = faltasPorTipo(resultado).map(({ tipo, quantos }) => `${quantos} × ${tipo}`)
  // Prefers whoever closed the audit and falls back to whoever opened it. With neither name, the
  // signature line shows "Quem conferiu".
  const quem = fechadaPorNome || abertaPorNome
  // The tables that need action come before the checked and explained ones. Density follows the
  // number of rows: 20 expected and 2 unexpected give 20 + 2 + 8 = 30.
  return montarPapel({
    relatorio: 'relatorio-patrimonio',
    marca,
    titulo: 'Auditoria de bens',
    identificacao: postoNome,
    selo: { texto: fechadaEm ? 'Concluída' : 'Em andamento' },
    corpo: [
      destaquesDoPapel([
        {
          rotulo: 'Conferidos',
          valor: `${conferidos.length} de ${esperadosNoPosto}`,
          apoio: percentual === null ? null : `${percentual}%`,
        },
        { rotulo: 'Não encontrados', valor: `${naoLidos.length}`, realce: naoLidos.length ? 'atencao' : 'ok' },
        { rotulo: 'Ausência explicada', valor: `${comExplicacao.length}` },
        { rotulo: 'Inesperados', valor: `${inesperados.length}` },
      ]),
      notaDoPapel(
        escaparHtml(textoDoResultadoDaAuditoria(resultado, !fechadaEm)) +
          (faltas.length ? `<br/>Não encontrados, por tipo: ${escaparHtml(faltas.join('; '))}.` : ''),
        naoLidos.length ? 'atencao' : 'neutro',
      ),
      observacao ? notaDoPapel(`Observação: ${escaparHtml(observacao)}`) : '',
      secao('Não encontrados', COLUNAS, naoLidos),
      secao('Inesperados', INESPERADOS, inesperados),
      secao('Conferidos', COLUNAS, conferidos),
      secao('Ausência explicada', COLUNAS, comExplicacao),
      assinaturasDoPapel([
        { rotuloVazio: quem || 'Quem conferiu', dicaVazio: 'Quem conferiu' },
        { rotuloVazio: 'Responsável no local', dicaVazio: 'assinatura, nome e documento' },
      ]),
    ].join(''),
    densidade: densidadePelasLinhas(sessao.esperados.length + inesperados.length + 8),
    rodape: `Aberta em ${dataHoraDoAlmox(abertaEm)}${fechadaEm ? `, fechada em ${dataHoraDoAlmox(fechadaEm)}` : ''}. Emitido em ${dataHoraBr(Date.now())}.`,
    tituloJanela: `Auditoria — ${postoNome}`,
  })
}

/** A frase do que não deu certo, ou nulo. */
export const abrirPapelDaAuditoria = (papel: PapelDaAuditoria): string | null =>
  abrirPapel(papelDaAuditoria(papel), 'a auditoria do posto')
