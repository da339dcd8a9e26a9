/*
 * Shows the badge screen, with its tabs for issuing, designing and keeping signatures. The
 * configuration and the companies are read once here and passed to every tab through the same
 * props. The studio's state also lives here, above the tabs, because the issuing tab must know
 * which model has unsaved changes and the question on leaving depends on it.
 */
import { Activity, useMemo } from 'react'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { cuidaDoModelo, emiteCrachas, mudaCrachas } from './direitos'
import { AbaEmitir } from './emitir/AbaEmitir'
import { AbaEstudio } from './estudio/AbaEstudio'
import { useEstudio } from './estudio/useEstudio'
import { AbaAssinaturas } from './guardar/AbaAssinaturas'
import { lerModelos } from './modelo/normalizarModelo'
import type { CrachasConfig } from './tipos'

const ABAS = [
  { valor: 'emitir', rotulo: 'Emitir' },
  { valor: 'estudio', rotulo: 'Estúdio' },
  { valor: 'assinaturas', rotulo: 'Assinaturas' },
] as const

/**
 * Activity hides a tab without discarding its state, so what was typed in one is still there after
 * a visit to another.
 */
const visivel = (sim: boolean) => (sim ? 'visible' : 'hidden')

export function CrachasPage() {
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  const { data, carregando, erro } = useDoc<CrachasConfig & { id: string }>('config', 'crachas')
  const leituraDasEmpresas = useCollection('empresas')
  const { data: empresas } = leituraDasEmpresas
  const lendo = carregando || leituraDasEmpresas.carregando
  // Tested before the loading state when drawing, so a failure in either reading shows at once
  // even if the other has not finished.
  const falha = erro ?? leituraDasEmpresas.erro
  const { ator } = useAuth()
  // Without an actor the list is empty. The memo keeps the same array between renders until the
  // stored models or the actor change, so useEstudio does not get a new list each time.
  const modelos = useMemo(
    () => lerModelos(data?.modelos).filter(modelo => ator && cuidaDoModelo(ator, modelo)),
    [data?.modelos, ator],
  )
  // Quem só consulta não tem o que fazer no estúdio nem nas assinaturas.
  const abas = ator && mudaCrachas(ator) ? ABAS : ABAS.slice(0, 1)
  // The remembered tab may be one this person cannot open: with 'estudio' remembered and only the
  // first tab allowed, 'emitir' is shown.
  const aberta = abas.some(({ valor }) => valor === aba) ? aba : 'emitir'
  const estudio = useEstudio(modelos)
  const { modelo, porSalvar } = estudio
  usePerguntaAoSair({ alterada: porSalvar, salvando: false })
  const comuns = { config: data, modelos, empresas }
  return (
    <Pagina>
      <TituloDaPagina subtitulo="Imprima os crachás da equipe, desenhe os modelos e guarde a assinatura de cada empresa." />
      {abas.length > 1 && <Segmentos rotulo="Parte da tela" valor={aba} opcoes={abas} aoMudar={setAba} />}
      {falha ? (
        <ErroComTentar mensagem={mensagemDeErro(falha, 'ler os modelos de crachá')} />
      ) : lendo ? (
        <Esqueleto linhas={6} altura="h-14" />
      ) : (
        <>
          <Activity mode={visivel(aberta === 'emitir')}>
            <AbaEmitir
              {...comuns}
              podeEmitir={!!ator && emiteCrachas(ator)}
              porSalvar={modelo && porSalvar ? [modelo.id] : []}
            />
          </Activity>
          <Activity mode={visivel(aberta === 'estudio')}>
            <AbaEstudio {...comuns} estudio={estudio} />
          </Activity>
          <Activity mode={visivel(aberta === 'assinaturas')}>
            <AbaAssinaturas {...comuns} />
          </Activity>
        </>
      )}
    </Pagina>
  )
}
