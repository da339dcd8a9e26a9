/*
 * Builds the lines of the platform status card from three server calls, the conventions hook and
 * one fixed line. The calls run in parallel, and each fills its own line as it finishes, so a slow
 * or failing one doesn't hold back the others. Calling recarregar increases vez, which restarts
 * the effect and puts those three lines back to reading.
 */
import { useCallback, useEffect, useState } from 'react'
import { useConvencoes } from '@/cadastro/parametros/useConvencoes'
import { hoje } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { convencoesEmAtencao } from '../convencoes/convencoesEmAtencao'
import { linhaDosBancos } from '../credenciais/bancos'
import { pedirAoLacre, pedirAosProvedores, situacaoDosBancos } from '../credenciais/chamadas'
import { linhaDoLacre } from '../credenciais/lacre'
import { linhaDosProvedores } from '../credenciais/provedores'
import type { LinhaDaSituacao, ResumoDaSituacao } from './linhaDaSituacao'

/** De onde vem cada linha: a seção que a resolve e o que o servidor diz dela. */
const FONTES = {
  lacre: async () => linhaDoLacre((await pedirAoLacre({ acao: 'situacao' })).situacao),
  assinatura: async () => linhaDosProvedores(await pedirAosProvedores({ acao: 'situacao' })),
  banco: async () => linhaDosBancos(await situacaoDosBancos({})),
} satisfies Record<string, () => Promise<ResumoDaSituacao>>

type Fonte = keyof typeof FONTES
/**
 * The key order of FONTES is also the order of the first three lines on screen.
 */
const NOMES = Object.keys(FONTES) as Fonte[]

const LENDO: ResumoDaSituacao = { estado: 'lendo', texto: 'Conferindo…' }
const TODAS_LENDO = Object.fromEntries(NOMES.map(nome => [nome, LENDO])) as Record<Fonte, ResumoDaSituacao>

/**
 * An empty message is treated like an absent one and gets the generic reason.
 */
const naoLi = (motivo: string | undefined): ResumoDaSituacao => ({
  estado: 'erro',
  texto: `Não consegui ler: ${motivo || 'sem resposta do servidor'}`,
})

function linhaDasConvencoes(total: number, emAtencao: number): ResumoDaSituacao {
  // The empty library is tested first; otherwise a total of zero would fall through and read as
  // ready. With 5 conventions and 2 needing attention, the text counts the 2, not the 5.
  if (!total) return { estado: 'falta', texto: 'Nenhuma convenção na biblioteca' }
  if (emAtencao)
    return { estado: 'atencao', texto: `${pluralizar(emAtencao, 'convenção pede', 'convenções pedem')} atenção` }
  return { estado: 'pronto', texto: `${pluralizar(total, 'convenção', 'convenções')} em dia` }
}

/** Como está cada parte da plataforma, e a seção em que se resolve. */
export function useSituacaoDaPlataforma(): { linhas: LinhaDaSituacao[]; recarregar: () => void } {
  const [lidas, setLidas] = useState(TODAS_LENDO)
  const [vez, setVez] = useState(0)
  const { convencoes, carregando, erro } = useConvencoes()

  // biome-ignore lint/correctness/useExhaustiveDependencies: cada vez lê tudo de novo.
  useEffect(() => {
    // Belongs to one run of the effect. The cleanup turns it off, so an answer from before a
    // reload or an unmount can't overwrite newer lines.
    let vale = true
    setLidas(TODAS_LENDO)
    // The catch comes before the then, so a failure becomes an ordinary error line and follows the
    // same path as a success. The update starts from the previous state because the answers arrive
    // in any order and each may replace only its own key.
    for (const nome of NOMES)
      void FONTES[nome]()
        .catch((falha: Error | null) => naoLi(falha?.message))
        .then(linha => vale && setLidas(antes => ({ ...antes, [nome]: linha })))
    return () => {
      vale = false
    }
  }, [vez])

  const dasConvencoes = () => {
    // Loading is tested before the error and the count, so an unfinished read isn't reported as an
    // empty library.
    if (carregando) return LENDO
    return erro ? naoLi(erro) : linhaDasConvencoes(convencoes.length, convencoesEmAtencao(convencoes, hoje()).length)
  }
  return {
    linhas: [
      ...NOMES.map(nome => ({ secao: nome, ...lidas[nome] })),
      { secao: 'convencoes', ...dasConvencoes() },
      { secao: 'base-fiscal', estado: 'abrir', texto: 'Abra a seção para conferir' },
    ],
    recarregar: useCallback(() => setVez(antes => antes + 1), []),
  }
}
