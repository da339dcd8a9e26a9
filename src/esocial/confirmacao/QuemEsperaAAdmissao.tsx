/*
 * Warns, for the first admissions (S-2200) in a list, how many events still wait on each one, and
 * shows nothing for an admission that has none waiting.
 */
import { onde } from '@nuvem/cliente/banco'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import type { EventoEsocial } from '../tipos'

/**
 * One component per admission, because each runs its own query through a hook and hooks cannot be
 * called in a loop whose length changes.
 */
function QuemEspera({ admissao }: { admissao: EventoEsocial }) {
  const eventos = useCollection<EventoEsocial>(
    COLECOES_DO_ESOCIAL.eventos,
    onde('dependeDe', 'array-contains', admissao.id),
  )
  const quantos = eventos.data.filter(({ situacao }) => situacao === 'aguardando_dependencia').length
  if (!quantos) return null
  const esperam = quantos === 1 ? 'espera por ela e vai seguir' : 'esperam por ela e vão seguir'
  return (
    <p>
      {pluralizar(quantos, 'evento', 'eventos')} desta pessoa {esperam}: descarte só se o governo já tem a admissão.
    </p>
  )
}

const A_VISTA = 10

/** O que segue para o governo quando se descarta a admissão de que dependia. */
export const QuemEsperaAAdmissao = ({ eventos }: { eventos: readonly EventoEsocial[] }) =>
  eventos
    .filter(({ codigo }) => codigo === 'S-2200')
    .slice(0, A_VISTA)
    .map(admissao => <QuemEspera key={admissao.id} admissao={admissao} />)
