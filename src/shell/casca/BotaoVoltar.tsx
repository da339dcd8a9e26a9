import { ArrowLeft } from 'lucide-react'
import { useLocation } from 'react-router'
import { Botao } from '@/data/ui/pagina/Botao'
import { useNavegar } from '../inicio/navegar'

/** Só aparece quando há para onde voltar dentro do sistema. */
export function BotaoVoltar() {
  const navegar = useNavegar()
  // O histórico do navegador não avisa que mudou; o endereço, sim.
  useLocation()
  if (!(history.state?.idx > 0)) return null
  return (
    <Botao
      variante="fantasma"
      className="px-2 text-slate-500"
      icone={<ArrowLeft aria-hidden size={16} />}
      title="Voltar para a tela anterior"
      aria-label="Voltar"
      onClick={() => void navegar(-1)}
    >
      <span className="max-lg:hidden">Voltar</span>
    </Botao>
  )
}
