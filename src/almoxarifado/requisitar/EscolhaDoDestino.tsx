/*
 * Lets the user pick the person or post that receives the material, and shows the pick as a card
 * once there is one. The parent owns the chosen value: picking hands a destination up through
 * aoMudar, and swapping hands up null, which brings the search back. Only the segment and the
 * typed text live here. The suggestions come filtered from destinosDaRequisicao and carry just an
 * id, a name and a detail, so a picked id is turned into a full destination by the functions in
 * destinos.
 */
import { MapPin } from 'lucide-react'
import { useMemo, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { Botao } from '@/data/ui/pagina/Botao'
import type { DestinosDoAlmoxarifado } from '../movimentar/useDestinosDoAlmoxarifado'
import type { DestinoDoAlmoxarifado } from '../tiposDoMaterial'
import { destinosDaRequisicao } from './destinosDaRequisicao'

type Tipo = 'pessoa' | 'posto'

const TIPOS = { pessoa: 'Pessoa', posto: 'Posto' }

interface Props {
  destinos: DestinosDoAlmoxarifado
  valor: DestinoDoAlmoxarifado | null
  aoMudar: (destino: DestinoDoAlmoxarifado | null) => void
}

function Escolhido({
  destino,
  detalhe,
  aoTrocar,
}: {
  destino: DestinoDoAlmoxarifado
  detalhe?: string
  aoTrocar: () => void
}) {
  const ehPessoa = destino.tipo === 'pessoa'
  return (
    <div className="flex flex-wrap items-center gap-3 rounded-lg border border-slate-200 bg-slate-50 px-3 py-2">
      {ehPessoa ? <Avatar nome={destino.nome} /> : <MapPin aria-hidden size={20} className="text-slate-500" />}
      <div className="min-w-0 flex-1">
        <p className="truncate text-sm font-medium text-slate-900">{destino.nome}</p>
        <p className="truncate text-xs text-slate-600">
          {[ehPessoa ? 'Pessoa' : 'Posto', detalhe].filter(Boolean).join(' · ')}
        </p>
      </div>
      <Botao variante="escritorio" onClick={aoTrocar}>
        Trocar o destino
      </Botao>
    </div>
  )
}

export function EscolhaDoDestino({ destinos, valor, aoMudar }: Props) {
  const [tipo, setTipo] = useState<Tipo>('pessoa')
  const [busca, setBusca] = useState('')
  // Memoised on destinos, so typing in the search does not filter both lists again while the same
  // object keeps coming in.
  const { pessoas, postos, freelancers } = useMemo(() => destinosDaRequisicao(destinos), [destinos])
  const opcoes = tipo === 'pessoa' ? pessoas : postos

  if (valor) {
    const id = valor.tipo === 'pessoa' ? valor.funcionarioId : valor.tipo === 'posto' ? valor.postoId : ''
    // The card's detail is not read from the destination, so it is looked up by id in both lists.
    // Someone left out of them, such as a freelancer, yields undefined, and the card then shows
    // the kind alone.
    const detalhe = [...pessoas, ...postos].find(opcao => opcao.id === id)?.detalhe
    return <Escolhido destino={valor} detalhe={detalhe} aoTrocar={() => aoMudar(null)} />
  }
  const { carregando, erroDasPessoas } = destinos
  // Groups thousands the Brazilian way: 1234 reads 1.234.
  const quantos = (n: number) => n.toLocaleString('pt-BR')
  return (
    <div className="flex flex-col gap-2">
      <Segmentos
        rotulo="Tipo de destino"
        valor={tipo}
        opcoes={TIPOS}
        aoMudar={novo => {
          setTipo(novo)
          // Text typed for a person makes no sense among posts, so it goes when the segment
          // changes; the key on the search box also remounts it, dropping whatever state it held.
          setBusca('')
        }}
      />
      <BuscaComSugestoes
        key={tipo}
        valor={busca}
        aoMudar={setBusca}
        itens={opcoes}
        aoEscolher={({ id }) => {
          // This component stays mounted while the card is shown, so without clearing here the old
          // text would be back after a swap. The segment is kept on purpose of that same state: a
          // swapped post returns to the post search.
          setBusca('')
          aoMudar(tipo === 'pessoa' ? destinos.destinoDaPessoa(id) : destinos.destinoDoPosto(id))
        }}
        rotuloDaAcao={() => 'escolher'}
        rotulo={tipo === 'pessoa' ? 'Buscar a pessoa' : 'Buscar o posto'}
        placeholder={
          tipo === 'pessoa' ? 'Digite o nome, sobrenome ou matrícula…' : 'Digite o nome do posto ou do cliente…'
        }
        className="w-full"
      />
      {tipo === 'pessoa' && erroDasPessoas ? (
        <Aviso papel="alert">Não consegui ler as pessoas: {erroDasPessoas.replace(/\.$/, '')}.</Aviso>
      ) : (
        <p className="text-xs leading-4 text-slate-600">
          {tipo === 'posto'
            ? `${quantos(postos.length)} postos ativos.`
            : carregando
              ? 'Lendo o quadro…'
              : `${quantos(pessoas.length)} pessoas do quadro (inclui férias e afastamento).`}
          {tipo === 'pessoa' &&
            freelancers > 0 &&
            ` Freelancers não aparecem aqui (${quantos(freelancers)}): uniforme e EPI em nome de diarista criam prova de vínculo — o material deles vai para o posto.`}
        </p>
      )}
    </div>
  )
}
