import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { aplicarCorpos } from '@/data/papel/corpo'
import { aplicarLayouts, definirIdentidadeDosPapeis, type LayoutDoTipoDePapel } from '@/data/papel/layouts'
import { aplicarTextos, type TextosDoTipoDePapel } from '@/data/papel/textosDosPapeis'
import { useAuth } from '@/sessao/contexto'
import { useIdentidadeVisual } from '../identidade/useIdentidadeVisual'

function aplicarOuVoltarAoPadrao<T>(registros: T[], aplicar: (registros: T[]) => void, aviso: string): void {
  try {
    aplicar(registros)
  } catch (erro) {
    console.error(aviso, erro)
    aplicar([])
  }
}

function voltarAoPadrao(): void {
  aplicarTextos([])
  aplicarCorpos([])
  aplicarLayouts([])
  definirIdentidadeDosPapeis(null)
}

/**
 * Mantém os papéis com os layouts, os textos e a marca do ambiente enquanto alguém trabalha na retaguarda. Fica montado uma
 * vez, dentro das rotas.
 */
export function SincronizadorDosPapeis() {
  const { profile } = useAuth()
  const { pathname } = useLocation()
  const ativo = profile !== null && /^\/app(?:\/|$)/.test(pathname)
  const { data: layouts } = useCollection<LayoutDoTipoDePapel>(ativo ? 'layouts_documentos' : semColecao)
  const { data: textos } = useCollection<TextosDoTipoDePapel>(ativo ? 'textos_documentos' : semColecao)
  const { logoDataUrl, corPrimaria } = useIdentidadeVisual()

  // Ao sair, o que era deste ambiente sai junto. Vem antes dos outros para não desfazer o que eles aplicam.
  useEffect(() => voltarAoPadrao, [])

  useEffect(() => {
    const aplicar = (registros: TextosDoTipoDePapel[]) => {
      aplicarTextos(registros)
      aplicarCorpos(registros)
    }
    aplicarOuVoltarAoPadrao(
      ativo ? textos : [],
      aplicar,
      'textos/blocos da Central não aplicados — os papéis saem no padrão',
    )
  }, [ativo, textos])

  useEffect(() => {
    const aplicar = (registros: LayoutDoTipoDePapel[]) => {
      aplicarLayouts(registros)
      definirIdentidadeDosPapeis(ativo ? { logoDataUrl: logoDataUrl || null, cor: corPrimaria } : null)
    }
    aplicarOuVoltarAoPadrao(
      ativo ? layouts : [],
      aplicar,
      'layouts da Central não aplicados — os papéis saem no padrão do sistema',
    )
  }, [ativo, layouts, logoDataUrl, corPrimaria])

  return null
}
