/*
 * Draws one person's month as a calendar, starting from the id of one of their schedules. The
 * chosen schedule is first restored if it has already ended, then read day by day together with
 * the person's other records. Those days feed both the calendar cells and the totals, so the two
 * agree. An unknown schedule gives null, but a missing person or post record still yields a paper.
 */
import { destaquesDoPapel } from '@/data/papel/blocos'
import { pluralizar } from '@/data/texto/basico'
import { lotacaoEmVigor } from '../../jornada/lotacao'
import { lotacaoNoPeriodo } from '../../jornada/lotacaoNoPeriodo'
import { resumoDaEscala } from '../../jornada/textosDaEscala'
import type { Lotacao } from '../../tipos'
import { type DadosDosPapeisDaEscala, peloId, registrosDaPessoa } from '../dadosDosPapeis'
import { type DiaDaPessoa, diasDaPessoa, totaisDosDias } from '../diasDaPessoa'
import { livroDoPosto } from '../livroDoPosto'
import { CABECALHO_DA_SEMANA, diaDoCalendario, estiloDoCalendario, gradeDoCalendario } from './calendario'
import { caixaDoPosto, observacoes, papelDaEscala, paragrafo, paragrafoFraco } from './folha'
import { avisoDoQuadro } from './grade'

/**
 * The Record over situacao makes a new situation a type error until it gets a class and a text
 * here.
 */
const NO_CALENDARIO: Readonly<Record<DiaDaPessoa['situacao'], [classe: string, texto: string]>> = {
  trabalha: ['l-dia-p', 'Trabalha'],
  cobertura: ['l-C', 'Cobertura'],
  folga: ['l-F', 'Folga'],
  ferias: ['l-Fr', 'Férias'],
  ausencia: ['l-A', 'Ausência'],
}

/**
 * The support line prefers rotulo, then the post name when the day is spent at a post other than
 * postoDeHoje. It is dropped when it would repeat the situation text: a 'Folga' day with rotulo
 * 'Folga' and no horario prints the word once.
 */
function celula({ dataISO, situacao, horario, rotulo, postoId, postoNome }: DiaDaPessoa, postoDeHoje: string): string {
  const [classe, texto] = NO_CALENDARIO[situacao]
  const apoio = rotulo ?? (postoId === postoDeHoje ? null : postoNome)
  return diaDoCalendario(dataISO, classe, [{ texto: horario || texto, apoio: apoio === texto ? null : apoio }])
}

const horas = (quantas: number): string => `${quantas.toLocaleString('pt-BR')}h`

/** O mês de quem teve lotação nele, para entregar à pessoa. */
export function papelMesDaPessoa(dados: DadosDosPapeisDaEscala, escalaId: string): string | null {
  const escolhida = peloId(dados.escalas, escalaId)
  if (!escolhida) return null
  const { funcionarioId } = escolhida
  const pessoa = peloId(dados.funcionarios, funcionarioId)
  const periodo = { de: dados.deISO, ate: dados.ateISO }
  // A que já acabou desenha-se como valia no mês.
  const acabou = !lotacaoEmVigor(escolhida)
  // The order of the spreads matters: what lotacaoNoPeriodo returns overrides the closed schedule,
  // and 'Ativo' comes last so that nothing restores the ended status. The id alone stands in when
  // the person has no record.
  const lotacao: Lotacao = acabou
    ? { ...escolhida, ...lotacaoNoPeriodo(dados.escalas, pessoa ?? { id: funcionarioId }, periodo), status: 'Ativo' }
    : escolhida
  const posto = peloId(dados.postos, lotacao.postoId)
  const registros = registrosDaPessoa(dados, funcionarioId)
  // The chosen schedule is removed here because it goes back in front, possibly restored. Leaving
  // it in would pass the same schedule twice. The livro receives it as stored, whereas
  // diasDaPessoa receives the restored one.
  const outras = registros.escalas.filter(({ id }) => id !== escalaId)
  const escalas = [lotacao, ...outras]
  const movimentos = dados.movimentos ?? []
  // Quem está em dois postos tem um papel de cada.
  const livro = livroDoPosto({ funcionarioId, escalas: [escolhida, ...outras], movimentos })
  // Quem foi desligado esteve no posto até ao último dia, ainda que a lotação se tenha encerrado antes.
  const ateSair = acabou && registros.saida ? lotacao.postoId : null
  // The livro has the first word on where the person was. Only when it gives no post for the day
  // does ateSair apply, and that is null unless the schedule has ended and the person has a
  // departure on record.
  const dias = diasDaPessoa({ ...registros, escalas, postoNoDia: dia => livro.postoNoDia(dia) ?? ateSair })
  const totais = totaisDosDias(dias, dados.noturno)
  // The non-null assertion relies on dias holding an entry for each date the calendar asks for
  // between deISO and ateISO. Narrowing the days above would make celula fail on undefined.
  const { html, semanas } = gradeDoCalendario(dados.deISO, dados.ateISO, dia =>
    celula(dias.find(({ dataISO }) => dataISO === dia)!, lotacao.postoId),
  )
  const corpo = [
    destaquesDoPapel([
      {
        rotulo: 'Colaborador',
        valor: pessoa?.nome || lotacao.funcionarioNome || 'Colaborador',
        apoio: [pessoa?.cargo, resumoDaEscala(lotacao)].filter(Boolean).join(' · '),
      },
      ...(posto ? [caixaDoPosto(dados, posto)] : []),
      {
        rotulo: 'Plantões',
        valor: `${totais.plantoes}`,
        apoio: pluralizar(totais.coberturas, 'cobertura', 'coberturas'),
      },
      { rotulo: 'Horas', valor: horas(totais.horas), apoio: `${horas(totais.horasNoturnas)} à noite` },
      { rotulo: 'Folgas', valor: `${totais.folgas}`, apoio: `${totais.domingosDeFolga} em domingo` },
    ]),
    CABECALHO_DA_SEMANA,
    html,
    observacoes(
      totais.horasNoturnasPagas > totais.horasNoturnas &&
        paragrafo(`Com a hora noturna reduzida, as horas à noite contam ${horas(totais.horasNoturnasPagas)}.`),
      totais.ferias + totais.ausencias > 0 &&
        paragrafo(`Dias de férias: ${totais.ferias}. Dias de ausência: ${totais.ausencias}.`),
      paragrafoFraco(avisoDoQuadro(livro.temLivro)),
    ),
  ]
  return papelDaEscala(dados, {
    relatorio: 'escala-quadro-posto',
    titulo: 'Escala do mês',
    corpo: corpo.join(''),
    estiloExtra: estiloDoCalendario(semanas),
  })
}
