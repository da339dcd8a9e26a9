/*
 * Warns, before events are discarded, how many others are waiting for each of them and will go
 * ahead. QuemEspera picks the events that others may depend on, and each one gets a component that
 * runs its own query and stays silent when nobody waits.
 */
import { onde } from '@nuvem/cliente/banco'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import type { EventoEsocial } from '../tipos'

const ehDaEmpresa = ({ codigo }: EventoEsocial) => doCatalogo(codigo)?.grupo === 1

/**
 * A component of its own lets each event call useCollection once; a hook called inside the map
 * would change in number with the list.
 */
function QuemEsperaPor({ esperado }: { esperado: EventoEsocial }) {
  const eventos = useCollection<EventoEsocial>(
    COLECOES_DO_ESOCIAL.eventos,
    onde('dependeDe', 'array-contains', esperado.id),
  )
  // The query brings dependents in any situation, and only those still held back are counted. One
  // gives "espera … e vai", three give "esperam … e vão".
  const quantos = eventos.data.filter(({ situacao }) => situacao === 'aguardando_dependencia').length
  if (!quantos) return null
  const [deQuem, porQue, aviso] = ehDaEmpresa(esperado)
    ? ['', 'por este cadastro', 'descarte só se o governo já o tem, ou serão recusados']
    : [' desta pessoa', 'por ela', 'descarte só se o governo já tem a admissão']
  return (
    <p>
      {pluralizar(quantos, 'evento', 'eventos')}
      {deQuem} {quantos === 1 ? `espera ${porQue} e vai` : `esperam ${porQue} e vão`} seguir: {aviso}.
    </p>
  )
}

/**
 * Limits the queries opened at once, as each event shown costs one; the cut comes after the
 * filter, so unrelated events do not use up the ten places.
 */
const A_VISTA = 10

/** O que segue para o governo quando se descarta o cadastro da empresa, ou a admissão, de que dependia. */
export const QuemEspera = ({ eventos }: { eventos: readonly EventoEsocial[] }) =>
  eventos
    .filter(evento => evento.codigo === 'S-2200' || ehDaEmpresa(evento))
    .slice(0, A_VISTA)
    .map(esperado => <QuemEsperaPor key={esperado.id} esperado={esperado} />)
