/*
 * Two form groups for handing a car over: where it was picked up or left, and what it will be used
 * for. Neither keeps state of its own; each shows the value it receives and answers a change by
 * passing a whole new object to `aoMudar`. The purpose group also reads the clients, to store the
 * client's name next to the chosen post.
 */
import { useCollection } from '@/data/leituras/ganchos'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import type { Posto } from '@/escalas/tipos'
import { finalidadeVazia, rotuloDaFinalidade, TIPOS_DE_FINALIDADE } from '../regras/vistoria'
import type { EntregaDoVeiculo, FinalidadeDoUso, TipoDeFinalidade, TipoDeVistoria } from '../tipos'

/**
 * `entrega` is null until one of the two options is chosen, and neither text field shows before
 * that.
 */
interface PropsDaEntrega {
  tipo: TipoDeVistoria
  entrega: EntregaDoVeiculo | null
  erro?: string
  aoMudar: (entrega: EntregaDoVeiculo) => void
}

/**
 * Fills in the fields for the first choice: picking 'pessoa' from null gives { modo: 'pessoa',
 * uid: '', nome: '', lugar: '' }. Its own 'base' is never shown as chosen, since the control reads
 * `entrega` itself.
 */
const SEM_ENTREGA: EntregaDoVeiculo = { modo: 'base', uid: '', nome: '', lugar: '' }

/**
 * Switching between base and person changes only `modo`, so a text typed under one is still there
 * on coming back. Typing a name clears `uid`, otherwise the id of one person could stay beside the
 * name of another.
 */
export function OndeFicaOCarro({ tipo, entrega, erro, aoMudar }: PropsDaEntrega) {
  // Any type other than 'Retirada' gets the wording for leaving the car.
  const pegou = tipo === 'Retirada'
  const mudar = (mudanca: Partial<EntregaDoVeiculo>) => aoMudar({ ...(entrega ?? SEM_ENTREGA), ...mudanca })
  return (
    <GrupoForm label={pegou ? 'Onde você pegou o carro' : 'Onde você deixou o carro'} required error={erro}>
      <div className="flex flex-col gap-2">
        <Segmentos
          rotulo={pegou ? 'Onde você pegou o carro' : 'Onde você deixou o carro'}
          valor={entrega?.modo ?? ''}
          opcoes={{ base: 'Na base', pessoa: 'Com uma pessoa' }}
          aoMudar={modo => modo && mudar({ modo })}
        />
        {entrega?.modo === 'base' && (
          <CampoTexto
            maxLength={120}
            aria-label="Em que lugar da base"
            placeholder="Em que lugar (opcional)"
            value={entrega.lugar}
            aoMudar={lugar => mudar({ lugar })}
          />
        )}
        {entrega?.modo === 'pessoa' && (
          <CampoTexto
            maxLength={120}
            aria-label="Nome da pessoa"
            placeholder="Nome da pessoa"
            value={entrega.nome}
            aoMudar={nome => mudar({ nome, uid: '' })}
          />
        )}
      </div>
    </GrupoForm>
  )
}

interface PropsDaFinalidade {
  finalidade: FinalidadeDoUso | null
  erro?: string
  postos: readonly Posto[]
  aoMudar: (finalidade: FinalidadeDoUso) => void
}

/** A escolta e a rota abrem a vistoria já com a finalidade delas. */
const QUE_SE_ESCOLHEM = ['posto', 'setor', 'outro'] as const satisfies readonly TipoDeFinalidade[]

/**
 * The clients are read before the early return because React needs the same hooks to run on every
 * render, whatever the purpose is.
 */
export function ParaQueSeRetira({ finalidade, erro, postos, aoMudar }: PropsDaFinalidade) {
  // O motorista não lê os clientes: no registro dele fica só o posto.
  const { data: clientes } = useCollection('clientes')
  // These two purposes are shown as plain text, with no control that could change them.
  if (finalidade?.tipo === 'escolta' || finalidade?.tipo === 'rota')
    return (
      <GrupoForm label="Para que vai usar o carro" error={erro}>
        <p className="text-sm text-slate-800">{rotuloDaFinalidade(finalidade)}</p>
      </GrupoForm>
    )
  const escrever = (texto: string) => finalidade && aoMudar({ ...finalidade, texto })
  // Starts from an empty purpose, so nothing of the previous post remains. An id that isn't in the
  // list leaves the name and client fields empty; a client that can't be found leaves only its
  // name empty, and its id is still stored.
  const escolherPosto = (postoId: string) => {
    const posto = postos.find(({ id }) => id === postoId)
    aoMudar({
      ...finalidadeVazia('posto'),
      postoId,
      postoNome: posto?.nome ?? '',
      clienteId: posto?.clienteId ?? '',
      clienteNome: clientes.find(({ id }) => id === posto?.clienteId)?.nome ?? '',
    })
  }
  // Choosing a type also starts from an empty purpose, so a text written for 'setor' doesn't carry
  // over to 'outro', though both use the same `texto` field. Only active posts are offered.
  return (
    <GrupoForm label="Para que vai usar o carro" required error={erro}>
      <div className="flex flex-col gap-2">
        <Segmentos
          rotulo="Para que vai usar o carro"
          valor={finalidade?.tipo ?? ''}
          opcoes={QUE_SE_ESCOLHEM.map(valor => ({ id: valor, nome: TIPOS_DE_FINALIDADE[valor].rotulo }))}
          aoMudar={tipo => tipo && aoMudar(finalidadeVazia(tipo))}
        />
        {finalidade?.tipo === 'posto' && (
          <CampoForm label="Posto">
            <Selecao
              value={finalidade.postoId}
              ordenar
              opcoes={postos.filter(({ status }) => status === 'Ativo')}
              aoEscolher={escolherPosto}
            />
          </CampoForm>
        )}
        {(finalidade?.tipo === 'setor' || finalidade?.tipo === 'outro') && (
          <CampoTexto
            maxLength={200}
            aria-label={finalidade.tipo === 'setor' ? 'Qual setor' : 'Para quê'}
            placeholder={finalidade.tipo === 'setor' ? 'Qual setor' : 'Para quê'}
            value={finalidade.texto}
            aoMudar={escrever}
          />
        )}
      </div>
    </GrupoForm>
  )
}
