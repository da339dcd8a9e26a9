import { ehAplicativoNativo, ouvirBotaoVoltar } from '@nuvem/cliente/aparelho'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { type ReactNode, useEffect, useState } from 'react'
import { useLocation } from 'react-router'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { AvisoDeBateria } from '../aparelho/AvisoDeBateria'
import { useRevogacaoDoTablet } from '../aparelho/useRevogacaoDoTablet'
import { useSinaisDoAparelho } from '../aparelho/useSinaisDoAparelho'
import { avisarNoPareamento, lembrarRotaDoRelogio } from '../aparelho/vinculo'
import { useNavegar } from './navegar'
import { TelaDeAtualizacao } from './TelaDeAtualizacao'
import { TelaCheia, TextoDaTela } from './telasDeBloqueio'

const FOI_REMOVIDO = 'Este tablet foi removido ou desativado pela central. Informe o ID e o código do novo local.'
const HA_VERSAO_NOVA =
  'A central enviou uma nova versão do aplicativo. Se a tela estiver fixada, solte a fixação (Voltar + Recentes juntos) antes de instalar. Instala por cima — o pareamento é mantido.'

/** Guarda o estado do roteador na entrada nova: para ele, a página continua no mesmo lugar. */
const segurarNoHistorico = () => history.pushState({ ...history.state, quiosque: true }, '', location.href)

/** Voltar não tira ninguém do relógio: cada volta põe a mesma tela de novo no histórico. */
function usePrenderNoQuiosque(): void {
  useEffect(() => {
    segurarNoHistorico()
    window.addEventListener('popstate', segurarNoHistorico)
    const soltarBotao = ouvirBotaoVoltar(() => {})
    return () => {
      window.removeEventListener('popstate', segurarNoHistorico)
      soltarBotao()
    }
  }, [])
}

/** Ligado de novo, o aparelho volta à tela em que estava. */
function useRotaLembrada(): void {
  const { pathname } = useLocation()
  useEffect(() => lembrarRotaDoRelogio(pathname), [pathname])
}

/** As fotos de uma noite inteira sem rede demoram a subir. */
const PARA_ENTREGAR_MS = 3 * 60_000

function AparelhoDesconectado() {
  const { signOut } = useAuth()
  const navegar = useNavegar()
  const [enviando, setEnviando] = useState(false)
  const parear = async () => {
    setEnviando(true)
    avisarNoPareamento(FOI_REMOVIDO)
    try {
      // Ninguém volta a entrar por esta conta: o que ela não entregar antes de sair fica aqui para sempre.
      await nuvemAtual().esvaziarFila(PARA_ENTREGAR_MS)
      await signOut()
    } catch (erro) {
      console.warn('[aparelho] a conta removida não saiu', erro)
    }
    navegar('/parear', { replace: true })
  }
  return (
    <TelaCheia icone="🔌" titulo="Aparelho desconectado">
      <TextoDaTela>
        Este tablet foi <strong>removido ou desativado</strong> pela central. Para voltar a funcionar, pareie de novo
        com um ID e um código novos.
      </TextoDaTela>
      <Botao onClick={parear} disabled={enviando}>
        {enviando ? 'Enviando o que este tablet registrou…' : 'Parear este aparelho'}
      </Botao>
    </TelaCheia>
  )
}

/** A moldura do relógio e do check-in: sem menu, sem saída, e atenta ao que a central manda. */
export function CascaDoQuiosque({ children }: { children: ReactNode }) {
  usePrenderNoQuiosque()
  useRotaLembrada()
  const { revogado } = useRevogacaoDoTablet()
  const { bloqueado, atualizar, alertaDeBateria } = useSinaisDoAparelho()
  if (revogado) return <AparelhoDesconectado />
  if (atualizar && ehAplicativoNativo()) return <TelaDeAtualizacao texto={HA_VERSAO_NOVA} />
  if (bloqueado)
    return (
      <TelaCheia icone="🔒" titulo="Aparelho bloqueado">
        <TextoDaTela>Este relógio foi bloqueado pelo administrador em Dispositivos → Central de Aparelhos.</TextoDaTela>
      </TelaCheia>
    )
  return (
    <>
      {children}
      <AvisoDeBateria alerta={alertaDeBateria} />
    </>
  )
}
