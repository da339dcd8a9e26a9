import { useEffect, useMemo, useState } from 'react'
import { carregarFontesDoEstudio } from '@/data/fontes/carregarFontes'
import { montarContextoDoDeck } from '../apresentacao/contexto'
import { instalarEstiloDoEstudio } from '../apresentacao/estudio'
import { imagensDoDeck } from '../apresentacao/imagens'
import { carregarImagensDoEstudio } from '../apresentacao/imagensGuardadas'
import type { ContextoDoDeck, DadosDaProposta, DeckDaApresentacao } from '../apresentacao/tipos'
import { textosDaProposta } from '../propostas/textosDaProposta'

const SEM_IMAGENS: Readonly<Record<string, string>> = {}

function useImagens(deck: DeckDaApresentacao) {
  const [imagens, setImagens] = useState(SEM_IMAGENS)
  const ids = imagensDoDeck(deck).join()
  useEffect(() => {
    if (!ids) return
    let saiu = false
    void carregarImagensDoEstudio(ids.split(',')).then(lidas => saiu || setImagens(lidas))
    return () => {
      saiu = true
    }
  }, [ids])
  return imagens
}

/**
 * Com que se desenha cada slide. Só muda com o que é de todos (tema, formato, moldura, rodapé, imagens): enquanto se escreve
 * num slide, os outros ficam como estão. Por isso `deck.slides` não serve aqui para nada.
 */
export function useDesenhoDoDeck(deck: DeckDaApresentacao, dados: DadosDaProposta): ContextoDoDeck {
  const { formato, tema, ajustes, moldura, rodape } = deck
  const imagens = useImagens(deck)
  const T = useMemo(() => textosDaProposta(dados.d.textos, dados.d.ocultos, dados.valores), [dados])
  const contexto = useMemo(
    () =>
      montarContextoDoDeck(
        { versao: 1, formato, tema, ajustes, moldura, rodape, slides: [] },
        { dados, T, imagens, logo: dados.marca.logoDataUrl, corDaEmpresa: dados.marca.cor },
      ),
    [formato, tema, ajustes, moldura, rodape, dados, T, imagens],
  )
  const { fonteTitulo, fonteCorpo } = contexto.tema
  useEffect(() => {
    instalarEstiloDoEstudio()
    carregarFontesDoEstudio([fonteTitulo, fonteCorpo])
  }, [fonteTitulo, fonteCorpo])
  return contexto
}
