/*
 * Turns an already filtered event timeline into a printable HTML document, and holds the filter
 * rule and origin labels that the screen shares with it. The paper is put together from
 * highlights, a table with one row per step, and a closing note that states which sources were
 * included. The filter received here changes no rows; it only words the description of what was
 * selected. Text from the records is escaped as it enters the table.
 */
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { densidadePelasLinhas, destaquesDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml as e } from '@/data/papel/html'
import { textoCasa } from '@/data/ui/listas/busca'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import type { PassoDaLinhaDoTempo } from '../noite/historicoDoEvento'
import type { Evento } from '../tipos'

/**
 * The order of the keys is also the order of the counts in `porOrigem`.
 */
export const ORIGENS: Readonly<Record<PassoDaLinhaDoTempo['onde'], string>> = {
  aplicativo: 'aplicativo',
  computador: 'computador',
  link: 'link',
  central: 'central',
}

export interface FiltroDoHistorico {
  so: 'equipe' | 'tudo'
  busca: string
}

/**
 * Takes the filter first and returns the test, ready for `Array.filter`. Under `equipe` a step
 * stays if it is marked `daEquipe` or names at least one person, so an unmarked step with an empty
 * `pessoas` is dropped. The search must match as well, and it looks at the text, the author, the
 * people and the details.
 */
export const noRecorte =
  ({ so, busca }: FiltroDoHistorico) =>
  ({ texto, quem, pessoas, daEquipe, detalhes = [] }: PassoDaLinhaDoTempo): boolean =>
    (so === 'tudo' || !!daEquipe || pessoas.length > 0) && textoCasa(busca, texto, quem ?? '', ...pessoas, ...detalhes)

interface Pedido {
  evento: Pick<Evento, 'localNome' | 'nome' | 'data' | 'horaInicio' | 'horaFim'>
  /** Já filtradas pela tela. */
  linhas: readonly PassoDaLinhaDoTempo[]
  /**
   * Must be the filter that produced `linhas`, or the paper would describe a selection it doesn't
   * show.
   */
  filtro: FiltroDoHistorico
  /**
   * Only picks the closing note; adding the audit steps to `linhas` is up to the caller.
   */
  comTrilha: boolean
  layout: Pick<IdentidadeVisual, 'nomeExibicao' | 'corPrimaria' | 'logoDataUrl' | 'slogan'>
  empresa?: Pick<Empresa, 'nome' | 'cnpj' | 'endereco'> | null
  emitidoEm?: string
  emitidoPor?: string
}

/**
 * For `equipe` and the search " porta " this gives: só as mudanças de equipe, com a busca "porta".
 * A search made only of spaces isn't mentioned.
 */
const recorteDe = ({ so, busca }: FiltroDoHistorico) =>
  `${so === 'equipe' ? 'só as mudanças de equipe' : 'tudo o que foi registrado'}${busca.trim() ? `, com a busca "${busca.trim()}"` : ''}`

/**
 * Origins with no steps are left out: three from the link and two from the central give "link: 3 ·
 * central: 2".
 */
const porOrigem = (linhas: readonly PassoDaLinhaDoTempo[]) =>
  Object.entries(ORIGENS)
    .map(([onde, rotulo]) => [rotulo, linhas.filter(l => l.onde === onde).length] as const)
    .filter(([, quantas]) => quantas)
    .map(([rotulo, quantas]) => `${rotulo}: ${quantas}`)
    .join(' · ')

/**
 * The notes are HTML and the description contains what the user typed in the search, so that part
 * is escaped while the bold tags stay.
 */
const notaDoFim = (comTrilha: boolean, recorte: string) =>
  comTrilha
    ? notaDoPapel(
        `Este histórico junta o que o <b>aplicativo da coordenação</b> e o <b>link</b> gravam no evento com a <b>Trilha de Auditoria</b> (o que foi feito pelo computador). Recorte: ${e(recorte)}. Ações feitas pelo computador antes de 25/09/2026 aparecem sem o nome da pessoa mexida — a trilha antiga não guardava a lista de forma legível.`,
      )
    : notaDoPapel(
        `Este histórico mostra o que o <b>aplicativo da coordenação</b>, o <b>link</b> e — desde 28/09/2026 — as ações de escala feitas pelo <b>computador</b> gravam no evento, com o nome de quem fez. O que o computador fez antes disso, e as outras mudanças do evento, ficam na Trilha de Auditoria, que só o administrador vê, e <b>não estão neste papel</b>. Recorte: ${e(recorte)}.`,
        'atencao',
      )

/**
 * The order must match the four cells written for each row in `papelDoHistorico`.
 */
const COLUNAS = [
  { cabecalho: 'Quando', largura: '92px' },
  { cabecalho: 'Quem' },
  { cabecalho: 'O que aconteceu' },
  { cabecalho: 'Por onde', largura: '74px' },
]

export function papelDoHistorico(pedido: Pedido): string {
  const { evento, linhas, filtro, comTrilha, layout, empresa, emitidoEm = agoraEmISO(), emitidoPor } = pedido
  const recorte = recorteDe(filtro)
  const busca = filtro.busca.trim()
  // Without a start time there is no schedule, even if an end is set. From 19:00 to 23:00 reads
  // "19:00 às 23:00"; with no end, just "19:00".
  const horario = evento.horaInicio && `${evento.horaInicio}${evento.horaFim ? ` às ${evento.horaFim}` : ''}`
  // Each detail takes a printed line of its own, so density is worked out from rows plus details:
  // 10 steps with 2 details each count as 30.
  const detalhes = linhas.reduce((soma, l) => soma + (l.detalhes?.length ?? 0), 0)
  const linhasDaTabela = linhas.map(l => {
    const mais = l.detalhes?.map(d => `<br/><span style="color:#64748b">${e(d)}</span>`).join('') ?? ''
    // Details go in the same cell as the step's text, under it, so a step remains one row. The
    // origin needs no escaping because it is one of the fixed labels above.
    return `<tr><td>${e(dataHoraBr(l.em) || '—')}</td><td>${e(l.quem || 'não registrado')}</td><td>${e(l.texto)}${mais}</td><td>${ORIGENS[l.onde]}</td></tr>`
  })
  const doCnpj = empresa?.cnpj && `CNPJ ${empresa.cnpj}`
  // The heading falls back from the issuing company to the display name and then to a fixed
  // phrase. Below it go the CNPJ and address, on separate lines, and the slogan is used only when
  // both are missing.
  return montarPapel({
    relatorio: 'historico-evento',
    marca: {
      empresa: empresa?.nome || layout.nomeExibicao || 'Equipe de eventos',
      cor: layout.corPrimaria,
      logoDataUrl: layout.logoDataUrl,
      sublinha: [doCnpj, empresa?.endereco].filter(Boolean).join('\n') || layout.slogan || null,
    },
    titulo: 'Histórico do evento',
    identificacao: diaBr(evento.data),
    selo: { texto: `${linhas.length} registro(s)` },
    corpo:
      destaquesDoPapel([
        { rotulo: 'Local', valor: evento.localNome || '—', apoio: evento.nome },
        { rotulo: 'Data', valor: diaBr(evento.data) || '—', apoio: horario },
        { rotulo: 'Registros', valor: String(linhas.length), apoio: porOrigem(linhas) },
        {
          rotulo: 'Recorte',
          valor: filtro.so === 'equipe' ? 'Equipe' : 'Tudo',
          apoio: busca ? `busca: ${busca}` : undefined,
        },
      ]) +
      (linhas.length
        ? secaoDoPapel('Do mais recente para o mais antigo', tabelaDoPapel(COLUNAS, linhasDaTabela))
        : notaDoPapel('Nada registrado neste recorte.')) +
      notaDoFim(comTrilha, recorte),
    rodape: `Emitido em ${dataHoraBr(emitidoEm)}${emitidoPor ? ` por ${e(emitidoPor)}` : ''}. Documento de consulta interna — não entregar ao prestador nem à casa.`,
    densidade: densidadePelasLinhas(linhas.length + detalhes),
    tituloJanela: `Histórico — ${evento.localNome} — ${diaBr(evento.data)}`,
  })
}
