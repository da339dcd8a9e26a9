/*
 * Supplies the list row and the action cell shared by leave and vacation lists. EventoOuPedido
 * looks among the person's events for the one born from the given record: if found it shows its
 * seal and a button to open it, otherwise a button that asks for confirmation and then generates
 * the S-2230.
 */
import type { ReactNode } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { ehDoAfastamento } from '../../afastamentos/entradaDoAfastamento'
import { SeloDoEvento } from '../../central/pecas'
import type { PropsDaAba } from '../../central/useCentral'
import { gerarDaPessoa } from '../gerarDaPessoa'
import { pedirNaJanela } from '../pedirNaJanela'
import type { PropsDaPessoa } from '../usePessoaNoEsocial'
import { doAmbiente, ultimaVersao } from '../vinculo'

export const LISTA = 'divide-y divide-slate-100 text-sm'

export const Linha = ({ children, apoio, acoes }: { children: ReactNode; apoio?: ReactNode; acoes?: ReactNode }) => (
  <li className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2">
    <div className="min-w-40 flex-1">
      <p className="text-slate-900">{children}</p>
      {apoio && <p className="text-xs break-words text-slate-600">{apoio}</p>}
    </div>
    {acoes}
  </li>
)

/**
 * campo is the key under which the record id travels: tipo 'ferias' with id 'x1' sends { tipo:
 * 'ferias', feriasId: 'x1' }, while 'ausencia' sends it as grupoId.
 */
const ORIGENS = {
  ausencia: {
    campo: 'grupoId',
    titulo: 'Mandar o afastamento ao eSocial (S-2230)',
    feito: 'Afastamento gerado como rascunho na Central do eSocial. Aprove em Pede ação para enviar.',
  },
  ferias: {
    campo: 'feriasId',
    titulo: 'Mandar as férias ao eSocial (S-2230)',
    feito: 'Férias geradas como rascunho na Central do eSocial. Aprove em Pede ação para enviar.',
  },
}

interface Props extends PropsDaPessoa, PropsDaAba {
  tipo: keyof typeof ORIGENS
  id: string
  /** O que a confirmação diz. */
  texto: string
}

/** O evento de um atestado ou de umas férias; sem ele, o pedido que o gera. */
export function EventoOuPedido({ pessoa: { ficha, eventos, ambiente }, central, tipo, id, texto }: Props) {
  const avisar = useToast()
  const { campo, titulo, feito } = ORIGENS[tipo]
  // Only events of the current ambiente count, so one generated in another environment does not
  // hide the request button here.
  const evento = ultimaVersao(doAmbiente(eventos, ambiente).filter(um => ehDoAfastamento(um, tipo, id)))
  async function aoConfirmar() {
    // Awaited before the toast: if the generation rejects, the success message is not shown.
    await pedirNaJanela(gerarDaPessoa(ficha, 'S-2230', { tipo, [campo]: id }))
    avisar(feito)
  }
  const mandar = () => central.confirmar({ titulo, texto, rotuloDoBotao: 'Gerar o afastamento', aoConfirmar })
  if (evento)
    return (
      <>
        <SeloDoEvento evento={evento} />
        <Botao variante="escritorio" onClick={() => central.abrirEvento(evento)}>
          abrir
        </Botao>
      </>
    )
  // Someone who may not act sees nothing in this cell while no event exists.
  return (
    central.podeAgir && (
      <Botao variante="escritorio" onClick={mandar}>
        Mandar ao eSocial
      </Botao>
    )
  )
}
