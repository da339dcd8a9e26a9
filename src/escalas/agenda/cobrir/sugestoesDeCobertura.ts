/*
 * Ranks the team members who could take a shift, each with reasons in favour and cautions. Whoever
 * has an impediment drops out, the rest get a cheap band from post, function and bond, and the
 * week is worked out only for bands that can still reach the top. Within a band, fitting the week
 * comes first, then the minutes left, the post's town and the name.
 */
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import type { ResultadoDaSemana } from '../../conferir/semana'
import { funcaoNormalizada } from '../../jornada/funcaoDoPosto'
import { horasEmTexto } from '../../jornada/horas'
import { type Candidato, impedimento } from '../equipeParaEscalar'

export interface Sugestao {
  candidato: Candidato
  razoes: string[]
  ressalvas: string[]
}

interface Vaga {
  equipe: readonly Candidato[]
  funcoes: readonly string[]
  municipio: string | null | undefined
  cidadeDe: (funcionarioId: string) => string | null | undefined
  /** A semana da pessoa com este turno. */
  semanaDe: (funcionarioId: string) => ResultadoDaSemana | null
}

const emComparacao = (texto: string | null | undefined) => normalizarTexto(texto).trim()

/**
 * A negative `sobra` gives the exact excess. Otherwise the week was exceeded without a known
 * weekly overrun, and the text speaks of seven days in a row.
 */
function horaExtra(semana: ResultadoDaSemana, sobra: number | null): string {
  const quanto =
    sobra !== null && sobra < 0
      ? `fica ${horasEmTexto(-sobra)} acima do limite da semana`
      : 'fica acima do limite em 7 dias seguidos'
  return `vira hora extra: ${quanto}${semana.modo === 'trava' ? ' — exige liberação' : ''}`
}

function avaliar(candidato: Candidato, mesmaFuncao: boolean, { municipio, cidadeDe, semanaDe }: Vaga) {
  const freelancer = candidato.vinculo === 'freelancer'
  const semana = freelancer ? null : semanaDe(candidato.funcionarioId)
  // In minutes: a limit of 44 hours is 2640, and a week of 2760 with this shift leaves -120, two
  // hours over. Null means there is no figure, as for freelancers, and by itself does not stop the
  // person from fitting.
  const sobra = semana && !semana.semHorario ? semana.limiteHoras * 60 - semana.comAtoMin : null
  const cabe = !semana?.excede && (sobra ?? 0) >= 0
  // Without a town for the post nobody is near; otherwise two blanks would compare as equal.
  const perto = !!municipio && emComparacao(cidadeDe(candidato.funcionarioId)) === emComparacao(municipio)
  const razoes = [
    candidato.grupo === 'posto' && 'de folga neste posto',
    mesmaFuncao && `mesma função (${candidato.cargo})`,
    cabe && sobra !== null && `sobram ${horasEmTexto(sobra)} na semana com este turno`,
    perto && `mora em ${municipio}, mesmo município do posto`,
    freelancer && 'freelancer (diária)',
  ].flatMap(frase => frase || [])
  const ressalvas = [
    semana && !cabe && horaExtra(semana, sobra),
    candidato.semRosto && 'sem rosto cadastrado — não bate no relógio',
  ].flatMap(frase => frase || [])
  // An unknown remainder sorts after known ones. A finite number is needed, since subtracting two
  // infinities in the sort would give NaN.
  return { sugestao: { candidato, razoes, ressalvas }, cabe, perto, sobra: sobra ?? -Number.MAX_SAFE_INTEGER }
}

export function sugestoesDeCobertura(vaga: Vaga, maximo = 5): Sugestao[] {
  const funcoes = new Set(vaga.funcoes.map(funcaoNormalizada))
  const cargos = [...new Set(vaga.equipe.map(({ cargo }) => cargo))]
  const servem = new Set(cargos.filter(cargo => funcoes.has(funcaoNormalizada(cargo))))
  // Each weight exceeds the sum of those below it: being of the post (4) beats same function plus
  // CLT (3).
  const faixaDe = ({ grupo, cargo, vinculo }: Candidato) =>
    4 * Number(grupo === 'posto') + 2 * Number(servem.has(cargo)) + Number(vinculo === 'clt')
  const livres = vaga.equipe.filter(candidato => !impedimento(candidato)).sort((a, b) => faixaDe(b) - faixaDe(a))
  // A semana é a conta cara: só se faz a de quem ainda pode ficar entre os primeiros.
  const corte = livres[maximo - 1] ? faixaDe(livres[maximo - 1]!) : 0
  // With bands 7, 6, 6, 4, 4, 4, 2 and a maximum of 5, the cut is 4: six people are evaluated, so
  // the tie at 4 is settled by their weeks, and the 2 is left out.
  return livres
    .filter(candidato => faixaDe(candidato) >= corte)
    .map(candidato => ({ faixa: faixaDe(candidato), ...avaliar(candidato, servem.has(candidato.cargo), vaga) }))
    .sort(
      (a, b) =>
        b.faixa - a.faixa ||
        Number(b.cabe) - Number(a.cabe) ||
        b.sobra - a.sobra ||
        Number(b.perto) - Number(a.perto) ||
        compararTexto(a.sugestao.candidato.nome, b.sugestao.candidato.nome),
    )
    .slice(0, maximo)
    .map(({ sugestao }) => sugestao)
}
