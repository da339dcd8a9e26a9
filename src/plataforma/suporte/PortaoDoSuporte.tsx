import { type ReactNode, useEffect, useRef } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { TelaCheia, TextoDaTela } from '@/shell/inicio/telasDeBloqueio'

interface PropsDoPortao {
  telaCheia?: boolean
  /** Abre a página de novo quando o ambiente volta a existir: nada do que se leu antes vale. */
  recarregarAoLiberar?: boolean
  children: ReactNode
}

/** A equipe da plataforma só passa para um ambiente que existe: num que foi apagado, tudo pareceria vazio. */
export function PortaoDoSuporte({ telaCheia, recarregarAoLiberar, children }: PropsDoPortao) {
  const { orgId, orgMeta, trocarAmbiente } = useAuth()
  const fechou = useRef(false)
  const aberto = orgMeta !== null
  useEffect(() => {
    if (!aberto) fechou.current = true
    else if (fechou.current && recarregarAoLiberar) location.reload()
  }, [aberto, recarregarAoLiberar])

  if (aberto) return children
  const aviso = (
    <>
      <TextoDaTela>O ambiente “{orgId}” não existe ou foi encerrado.</TextoDaTela>
      <Botao onClick={() => void trocarAmbiente('')}>Voltar ao meu ambiente</Botao>
    </>
  )
  return telaCheia ? <TelaCheia titulo="Ambiente indisponível">{aviso}</TelaCheia> : <section>{aviso}</section>
}
