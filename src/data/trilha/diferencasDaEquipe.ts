/*
 * Turns two versions of an event's people lists into readable changes, one person at a time. The
 * exported function picks the comparison by field name, after turning the unknown values into
 * arrays; both comparisons index people by prestadorId, walk the new list first and then add
 * whoever is gone. The list of available people also needs the current team, to tell an acceptance
 * from a withdrawal.
 */
import type { Mudanca } from './mudanca'

interface PessoaDaEquipe {
  prestadorId?: string
  nome?: string
  funcao?: string
  confirmacao?: string
  substituidoPorNome?: string
  /** Na fila de quem se ofereceu: não vai desta vez. */
  descartado?: boolean
}

/**
 * A state missing from this table is shown as stored, by the fallback in rotuloDaConfirmacao.
 */
const CONFIRMACOES: Readonly<Record<string, string>> = {
  pendente: 'ainda sem convite',
  convidado: 'convidado',
  confirmado: 'confirmado',
  recusado: 'recusou',
}
const rotuloDaConfirmacao = ({ confirmacao = 'pendente' }: PessoaDaEquipe): string =>
  CONFIRMACOES[confirmacao] ?? confirmacao
const rotuloDaPessoa = ({ nome, funcao }: PessoaDaEquipe): string =>
  `${nome || 'uma pessoa'}${funcao ? ` (${funcao})` : ''}`

/**
 * Anything but an array counts as an empty list, and null holes are dropped. The items themselves
 * are not checked, hence the optional fields of the interface.
 */
const lista = (valor: unknown): PessoaDaEquipe[] => (Array.isArray(valor) ? valor.filter(p => !!p) : [])
/**
 * When two people share a prestadorId, the later one stays in the map.
 */
const porPrestador = (pessoas: PessoaDaEquipe[]) => new Map(pessoas.map(p => [p.prestadorId, p]))

function mudancasDeQuemEsta(era: PessoaDaEquipe | undefined, agora: PessoaDaEquipe): Mudanca[] {
  const campo = `Equipe · ${rotuloDaPessoa(agora)}`
  if (!era) return [{ campo, antes: '—', depois: `entrou (${rotuloDaConfirmacao(agora)})` }]
  const mudancas: Mudanca[] = []
  // Labels are compared, not raw values, so a missing confirmacao and 'pendente' are the same
  // state.
  if (rotuloDaConfirmacao(era) !== rotuloDaConfirmacao(agora))
    mudancas.push({ campo, antes: rotuloDaConfirmacao(era), depois: rotuloDaConfirmacao(agora) })
  // The label leaves the function out, since the function is what changes here.
  if ((era.funcao ?? '') !== (agora.funcao ?? ''))
    mudancas.push({
      campo: `Equipe · ${agora.nome || 'uma pessoa'}`,
      antes: `função ${era.funcao || '—'}`,
      depois: `função ${agora.funcao || '—'}`,
    })
  if (agora.substituidoPorNome && !era.substituidoPorNome)
    mudancas.push({ campo, antes: rotuloDaConfirmacao(era), depois: `substituído por ${agora.substituidoPorNome}` })
  return mudancas
}

function diferencasDosEscalados(antes: PessoaDaEquipe[], depois: PessoaDaEquipe[]): Mudanca[] {
  const eram = porPrestador(antes)
  const sao = porPrestador(depois)
  const sairam = antes.filter(p => !sao.has(p.prestadorId))
  return [
    ...depois.flatMap(pessoa => mudancasDeQuemEsta(eram.get(pessoa.prestadorId), pessoa)),
    ...sairam.map(pessoa => ({
      campo: `Equipe · ${rotuloDaPessoa(pessoa)}`,
      antes: `na equipe (${rotuloDaConfirmacao(pessoa)})`,
      depois: 'saiu da equipe',
    })),
  ]
}

function diferencasDosDisponiveis(
  antes: PessoaDaEquipe[],
  depois: PessoaDaEquipe[],
  escalados: PessoaDaEquipe[],
): Mudanca[] {
  const [eram, sao, naEquipe] = [antes, depois, escalados].map(porPrestador) as [
    Map<unknown, PessoaDaEquipe>,
    Map<unknown, PessoaDaEquipe>,
    Map<unknown, PessoaDaEquipe>,
  ]
  const mudanca = (pessoa: PessoaDaEquipe, de: string, para: string): Mudanca => ({
    campo: `Disponível · ${rotuloDaPessoa(pessoa)}`,
    antes: de,
    depois: para,
  })
  return [
    ...depois.flatMap(pessoa => {
      const era = eram.get(pessoa.prestadorId)
      if (!era) return [mudanca(pessoa, '—', 'disse que pode')]
      // Negating both sides makes an absent `descartado` equal to false.
      if (!era.descartado === !pessoa.descartado) return []
      return pessoa.descartado
        ? [mudanca(pessoa, 'disse que pode', 'descartado (não vai desta vez)')]
        : [mudanca(pessoa, 'descartado', 'voltou para a fila')]
    }),
    ...antes
      .filter(p => !sao.has(p.prestadorId))
      .map(pessoa =>
        mudanca(
          pessoa,
          pessoa.descartado ? 'descartado' : 'disse que pode',
          naEquipe.has(pessoa.prestadorId) ? 'aceito — entrou na equipe' : 'saiu da fila',
        ),
      ),
  ]
}

/** As listas de pessoas de um evento contadas uma por uma: a lista inteira, antes e depois, ninguém leria. */
export function diferencasDaEquipe(
  campo: string,
  antes: unknown,
  depois: unknown,
  escaladosAtuais: unknown,
): Mudanca[] {
  if (campo === 'escalados') return diferencasDosEscalados(lista(antes), lista(depois))
  if (campo === 'disponiveis') return diferencasDosDisponiveis(lista(antes), lista(depois), lista(escaladosAtuais))
  // Other fields give no changes, so callers must send only the two lists here.
  return []
}
