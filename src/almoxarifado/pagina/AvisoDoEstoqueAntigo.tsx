/*
 * Shows how many items of the old stock are still to be brought into the warehouse, with a button
 * that asks the server to bring them. The count comes from comparing the old collection with the
 * items received as props, so it follows both without a state of its own.
 */
import { LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { semPermissaoDeEstoque } from '@/sessao/permissoes/decidir'
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { estoqueATrazer } from '../saldos/estoqueAntigo'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'
import { fraseDaFalhaAoTrazer, frasesDaMigracao } from './trazerEstoqueAntigo'

/** Some sozinho quando os itens chegam ao cadastro. */
export function AvisoDoEstoqueAntigo({ itens }: { itens: readonly ItemDoAlmoxarifado[] }) {
  const { ator } = useAuth()
  const notificar = useToast()
  const { data: antigos } = useCollection('estoque')
  const [trazendo, setTrazendo] = useState(false)
  const quantos = estoqueATrazer(antigos, itens).length
  // Has to stay below all the hooks, since React needs them called in the same order on every
  // render.
  if (!quantos) return null

  // Undefined means allowed. Otherwise the sentence does three jobs: it disables the button,
  // becomes its tooltip and appears in the notice. Having no ator yet counts as not allowed.
  const recusa = ator && atorPode(ator, 'almoxReceber') ? undefined : semPermissaoDeEstoque('almoxReceber')
  async function trazer() {
    // Disables the button while the request runs, so a second click doesn't start another.
    setTrazendo(true)
    try {
      const resposta = await chamarAlmoxarifado({ acao: 'migrarEstoqueAntigo' })
      // One answer may give several sentences, each with its own notice and tone.
      for (const { texto, tipo } of frasesDaMigracao(resposta)) notificar(texto, tipo)
    } catch (erro) {
      notificar(fraseDaFalhaAoTrazer(erro), 'error')
    } finally {
      // Runs after a failure too, so the button comes back for another try.
      setTrazendo(false)
    }
  }

  return (
    <Aviso
      gravidade="info"
      acoes={
        <Botao
          variante="secundario"
          disabled={trazendo || !!recusa}
          title={recusa}
          icone={trazendo && <LoaderCircle aria-hidden size={16} className="animate-spin" />}
          onClick={trazer}
        >
          {trazendo ? 'Trazendo…' : 'Trazer para o almoxarifado'}
        </Botao>
      }
    >
      <b>{quantos}</b>{' '}
      {quantos === 1
        ? 'item do Estoque Central antigo ainda não está'
        : 'itens do Estoque Central antigo ainda não estão'}{' '}
      aqui. Trazer cria cada item no almoxarifado com o saldo de hoje como entrada de abertura. O estoque antigo não é
      apagado.
      {recusa && <p className="mt-1 text-red-700">{recusa}</p>}
    </Aviso>
  )
}
