/*
 * Chooses the control that resolves a pendency from its id: the sending assistant, a link to the
 * termination tab, or a button that calls back to the parent.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { EnviarAoEsocialDaFicha } from '../ficha/EnviarAoEsocialDaFicha'
import type { IdDaPendencia, PendenciaDaPessoa } from './pendenciasDaPessoa'

interface Props {
  a: PendenciaDaPessoa
  f: Funcionario
  aoAbrirPainel: (id: IdDaPendencia) => void
  aoAfastar: () => void
}

export function BotaoDaPendencia({ a: { id }, f, aoAbrirPainel, aoAfastar }: Props) {
  if (id === 'assistente') return <EnviarAoEsocialDaFicha f={f} />
  // The same assistant, opened directly on the cancellation.
  if (id === 'cancelarContratacao')
    return <EnviarAoEsocialDaFicha f={f} rotulo="Cancelar a contratação" situacaoInicial="cancelar" />
  // Both are resolved on the employee record, so this leaves the card instead of opening a panel.
  if (id === 'desligar' || id === 'corrigirDesligamento')
    return <LinkDeRota to={`/app/funcionarios?ficha=${f.id}&aba=rescisao`}>Abrir a rescisão</LinkDeRota>
  // Only 'afastar' calls aoAfastar. The other ids reach aoAbrirPainel, and the parent decides what
  // to show for them.
  return (
    <Botao variante="secundario" onClick={id === 'afastar' ? aoAfastar : () => aoAbrirPainel(id)}>
      {id === 'afastar' ? 'Afastar' : id === 'transferirSaida' ? 'Transferir' : 'Ver'}
    </Botao>
  )
}
