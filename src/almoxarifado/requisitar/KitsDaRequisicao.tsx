/*
 * Adds saved kits to the lines of a requisition and saves the current lines as a new kit. The
 * lines belong to the parent and change only through aoMudar, while the kits are read from the
 * browser into state and written back on saving. Both paths end in a toast that tells how it went.
 */
import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import type { TamanhosDaPessoa } from '../tiposDoMaterial'
import type { LinhaPedida } from './carrinho'
import { aplicarKit, comOKit, fraseDoKit, guardarKits, type KitDeRequisicao, lerKitsSalvos } from './kits'

interface Props {
  linhas: readonly LinhaPedida[]
  aoMudar: (linhas: readonly LinhaPedida[]) => void
  itensPorId: CadastroDoAlmox['itensPorId']
  medidas: TamanhosDaPessoa | undefined
}

export function KitsDaRequisicao({ linhas, aoMudar, itensPorId, medidas }: Props) {
  const notificar = useToast()
  // The reader is passed, not called, so React runs it on the first render only.
  const [kits, setKits] = useState(lerKitsSalvos)
  // Null means the name field is closed, and an empty text means it is open with nothing typed.
  // Testing for a falsy value instead would close the field as soon as it was cleared.
  const [nome, setNome] = useState<string | null>(null)

  function salvarKit() {
    const escrito = nome?.trim()
    if (!escrito || !linhas.length) return
    const novos = comOKit(kits, escrito, linhas, itensPorId)
    try {
      // Storage comes before state. If writing throws, the buttons keep showing the kits as they
      // were and the name stays in its field, ready for another try.
      guardarKits(novos)
    } catch (erro) {
      notificar((erro as Error).message, 'error')
      return
    }
    setKits(novos)
    setNome(null)
    notificar(`Kit "${escrito}" salvo neste navegador.`)
  }

  function aplicar(kit: KitDeRequisicao) {
    // The current lines go in along with the kit, because what comes back replaces the whole list.
    // Anything reported in deFora turns the toast into an error, though the other lines are still
    // applied.
    const { linhas: novas, deFora } = aplicarKit(kit, linhas, itensPorId, medidas)
    aoMudar(novas)
    notificar(fraseDoKit(kit.nome, deFora), deFora ? 'error' : 'success')
  }

  if (!kits.length && !linhas.length) return null
  return (
    <div className="flex flex-wrap items-center gap-2">
      {kits.length > 0 && <span className="text-xs text-slate-600">Kits:</span>}
      {kits.map(kit => (
        <Botao key={kit.id} variante="escritorio" onClick={() => aplicar(kit)}>
          {kit.nome}
        </Botao>
      ))}
      {linhas.length > 0 &&
        (nome === null ? (
          <Botao variante="fantasma" className="px-2! text-xs!" onClick={() => setNome('')}>
            Salvar como kit
          </Botao>
        ) : (
          <span data-sem-aviso className="flex items-center gap-2">
            <CampoTexto
              aria-label="Nome do kit"
              placeholder="Nome do kit"
              maxLength={60}
              className="w-44"
              value={nome}
              aoMudar={setNome}
            />
            <Botao variante="escritorio" onClick={salvarKit}>
              Salvar
            </Botao>
            <Botao variante="escritorio" onClick={() => setNome(null)}>
              Desistir
            </Botao>
          </span>
        ))}
    </div>
  )
}
