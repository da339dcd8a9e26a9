/*
 * Turns the alerts about notas fiscais into a grid of notices whose titles link to the screen that
 * deals with them. AvisosDasNotas reads the alerts from the hook and passes them to
 * ListaDeAlertasDasNotas, which takes them as a prop and so can also be rendered without that
 * hook.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import type { AlertaDasNotas } from './alertasDasNotas'
import { useAlertasDasNotas } from './useAlertasDasNotas'

/**
 * Being a Record over the id union, it makes a new alert id without a destination a type error
 * instead of a link to /app/undefined.
 */
const DESTINO: Record<AlertaDasNotas['id'], string> = {
  'sem-nota': 'notas-fiscais?visao=sem-nota',
  rejeitadas: 'notas-fiscais?ver=rejeitadas',
  presas: 'notas-fiscais?ver=presas',
  certificado: 'configuracao-fiscal',
  divergencia: 'notas-fiscais?visao=divergencia',
}

/**
 * With no alerts the div has no children, and empty:hidden then drops it from the layout.
 */
export const ListaDeAlertasDasNotas = ({ alertas }: { alertas: readonly AlertaDasNotas[] }) => (
  <div className="grid gap-2 empty:hidden lg:grid-cols-2">
    {alertas.map(({ id, tom, titulo, detalhe }) => (
      <Aviso key={id} gravidade={tom === 'perigo' ? 'impede' : 'atencao'}>
        <LinkDeRota to={`/app/${DESTINO[id]}`} className="font-semibold underline underline-offset-2">
          {titulo}
        </LinkDeRota>
        <span className="block text-xs">{detalhe}</span>
      </Aviso>
    ))}
  </div>
)

export const AvisosDasNotas = () => <ListaDeAlertasDasNotas alertas={useAlertasDasNotas().alertas} />
