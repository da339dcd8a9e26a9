/*
 * Prints the rotation board of one post, with its team, the people covering there and the days on
 * which nobody is there. The quadro supplies rows whose cells follow the order of dias, and the
 * count of empty days reads those cells by index, so both must use the same dias array. The rows
 * are then cut into sheets, and the notes go on the last one. An unknown post gives null.
 */
import { quemNaoSeEspera } from '@/cadastro/situacaoDaPessoa'
import type { Dia } from '@/data/calendario/dias'
import { destaquesDoPapel } from '@/data/papel/blocos'
import { naData } from '@/data/passado/passado'
import { quantidadeComAEquipe } from '../../agenda/efetivo'
import { horarioDaJornada } from '../../conferir/periodosDeTrabalho'
import type { Posto } from '../../tipos'
import { type DadosDosPapeisDaEscala, peloId } from '../dadosDosPapeis'
import { diasDoPeriodo } from '../diasDaPessoa'
import { FORA_DO_POSTO, mudancasNoPosto, type QuadroDoPosto, quadroDoPosto } from '../quadroDoPosto'
import {
  caixaDoPosto,
  diasDoMes,
  emFolhas,
  fraseDosPostos,
  observacoes,
  papelDaEscala,
  paragrafo,
  paragrafoFraco,
} from './folha'
import { avisoDoQuadro, ESTILO_DA_GRADE, gradeDoQuadro, type LinhaDaGrade, legendaDoQuadro } from './grade'

const LINHAS_POR_FOLHA = 14
const NOTA_DA_LEI =
  'Art. 67, parágrafo único, da CLT: nos serviços que exijam trabalho aos domingos, escala de revezamento mensalmente organizada, em quadro sujeito à fiscalização.'

/**
 * Each row is spread first and then overridden, so the numeric horas becomes text: 180.5 prints as
 * '180,5h'. A person covering has no schedule here, hence the blank horario and the dash for
 * hours. Two contrapartidas are joined with '; ', and none falls back to 'cobertura'.
 */
const linhasDoQuadro = ({ pessoas, coberturas }: QuadroDoPosto): LinhaDaGrade[] => [
  ...pessoas.map(pessoa => ({
    ...pessoa,
    horario: horarioDaJornada(pessoa.escala),
    horas: `${pessoa.horas.toLocaleString('pt-BR')}h`,
  })),
  ...coberturas.map(cobertura => ({
    ...cobertura,
    apoio: cobertura.contrapartidas.join('; ') || 'cobertura',
    horario: '',
    horas: '—',
  })),
]

/** Os dias em que o posto espera alguém: sem efetivo previsto, todos aqueles em que abre. */
function quandoEsperaAlguem(dados: DadosDosPapeisDaEscala, posto: Posto, pessoas: QuadroDoPosto['pessoas']) {
  // Prepared once, outside the returned function, because it serves each day tested.
  const naoSeEspera = quemNaoSeEspera(dados.funcionarios)
  // The index i must be the position of dia in the array that produced celulas, since the day's
  // letter is read from there.
  return (dia: Dia, i: number): boolean => {
    const { aberto, feriado } = dados.expedientes.noDia(posto.id, dia)
    const { previstos } = naData(posto, dia)
    // A closed post expects nobody, and an open one without previstos expects someone, so
    // returning aberto answers both cases.
    if (!aberto || !previstos?.length) return aberto
    // The day's team leaves out whoever is outside the post or not expected on that date. People
    // on a day off stay in, because only FORA_DO_POSTO is tested.
    const equipe = pessoas.flatMap(({ escala: lotada, celulas }) =>
      celulas[i] === FORA_DO_POSTO || naoSeEspera(lotada.funcionarioId, dia)
        ? []
        : { lotada, funcao: peloId(dados.funcionarios, lotada.funcionarioId)?.cargo },
    )
    // The amount asked for depends on the team and on the holiday, so it is computed per day. One
    // line asking for more than zero is enough to expect someone.
    const pede = quantidadeComAEquipe(previstos, equipe, dia, !!feriado)
    return previstos.some(linha => pede(linha) > 0)
  }
}

/**
 * Conditions that fail pass false to observacoes in place of a paragraph. The Set of days is
 * copied into an array before sorting, which leaves the quadro untouched.
 */
function notasDoQuadro(dados: DadosDosPapeisDaEscala, posto: Posto, { diasDePrestador }: QuadroDoPosto): string {
  const mudancas = mudancasNoPosto(dados, posto.id)
  return observacoes(
    paragrafo(fraseDosPostos(dados, [posto])),
    diasDePrestador.size > 0 &&
      paragrafo(`Cobertura por prestador de serviço: ${diasDoMes([...diasDePrestador].sort())}.`),
    mudancas.length > 0 &&
      paragrafo(` (pelo dia em que valem): ${mudancas.join('; ')}`, 'Mudanças registradas no período'),
    paragrafo(NOTA_DA_LEI),
    paragrafoFraco(avisoDoQuadro(!!dados.movimentos)),
  )
}

export function papelQuadroDoPosto(dados: DadosDosPapeisDaEscala, postoId: string): string | null {
  const posto = peloId(dados.postos, postoId)
  if (!posto) return null
  const dias = diasDoPeriodo(dados)
  const quadro = quadroDoPosto(dados, postoId, dias)
  const { pessoas, coberturas, diasDePrestador } = quadro
  const linhas = linhasDoQuadro(quadro)
  const esperaAlguem = quandoEsperaAlguem(dados, posto, pessoas)
  // A day counts when someone is expected and there is no prestador, no 'T' in the team and no 'C'
  // among those covering. If the whole team shows 'F' on an expected day and nobody covers, that
  // day is listed.
  const semNinguem = dias.filter(
    (dia, i) =>
      !diasDePrestador.has(dia) &&
      esperaAlguem(dia, i) &&
      // A cobertura de alguém da equipe é noutro posto.
      !pessoas.some(({ celulas }) => celulas[i] === 'T') &&
      !coberturas.some(({ celulas }) => celulas[i] === 'C'),
  )
  // The legend and the totals use the full set of rows, not daFolha, so they are the same on each
  // sheet. Only the grid and the sheet number change.
  const paginas = emFolhas(linhas, LINHAS_POR_FOLHA).map((daFolha, i, { length: folhas }) =>
    [
      destaquesDoPapel([
        caixaDoPosto(dados, posto),
        {
          rotulo: 'Pessoas escaladas',
          valor: `${pessoas.length}`,
          apoio: coberturas.length ? `+ ${coberturas.length} em cobertura` : null,
        },
        { rotulo: 'Dias sem ninguém', valor: `${semNinguem.length}`, apoio: diasDoMes(semNinguem) || 'nenhum' },
        { rotulo: 'Folha', valor: `${i + 1} de ${folhas}`, apoio: `${dias.length} dias` },
      ]),
      gradeDoQuadro(dias, daFolha, true),
      legendaDoQuadro(linhas.flatMap(({ celulas }) => celulas)),
      i === folhas - 1 ? notasDoQuadro(dados, posto, quadro) : '',
    ].join(''),
  )
  return papelDaEscala(dados, {
    relatorio: 'escala-quadro-posto',
    titulo: 'Quadro de escala de revezamento',
    paginas,
    estiloExtra: ESTILO_DA_GRADE,
  })
}
