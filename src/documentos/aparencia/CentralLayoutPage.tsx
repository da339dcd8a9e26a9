/*
 * Finds in the address which paper is being edited, reads the layouts and texts, and hands the
 * editor the records of that paper. The chosen paper lives in the URL and not in state: the editor
 * calls `aoAbrir`, the `r` parameter changes, and the new `papel` comes back down. As `papel` is
 * also the editor's `key`, each paper gets a newly mounted editor and no unsaved state passes from
 * one to another.
 */
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { LAYOUT_GERAL } from '@/data/papel/layouts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import type { CrachasConfig } from '../crachas/tipos'
import { EditorDoPapel } from './EditorDoPapel'
import type { AssinaturaSalva } from './faixa/novosElementos'
import { papelDoEndereco } from './perguntas'

/** As assinaturas que a empresa já guardou, nos crachás. */
function useAssinaturasSalvas(): AssinaturaSalva[] {
  // Until the document arrives, or if it does not exist, the result is an empty list.
  const { data } = useDoc<{ id: string } & CrachasConfig>('config', 'crachas')
  // An entry without a name or an image of the signature is left out. Below, the key is name plus
  // job title: the same person with the same title in three companies becomes one entry, with the
  // data of the last one, while a different title keeps a separate entry.
  const comRubrica = Object.values(data?.assinaturas ?? {}).filter(({ nome, rubricaDataUrl }) => nome && rubricaDataUrl)
  // Quem assina por várias empresas do grupo está em cada uma.
  return [...new Map(comRubrica.map(salva => [`${salva.nome}|${salva.cargo}`, salva])).values()]
}

/**
 * Changing paper replaces the current history entry, so the back button leaves the screen instead
 * of going through each paper opened. The general theme is written as an empty `r`.
 */
export function CentralLayoutPage() {
  const { ator } = useAuth()
  const [parametros, trocar] = useParametrosDaUrl()
  const layouts = useCollection('layouts_documentos')
  const textos = useCollection('textos_documentos')
  const assinaturas = useAssinaturasSalvas()
  const papel = papelDoEndereco(parametros)
  // The signatures enter neither this line nor the next: the editor opens without waiting for
  // them. An error is tested before the loading state, so a failed read shows the retry and not a
  // skeleton.
  const erro = layouts.erro ?? textos.erro
  // `!ator` also assures the editor's branch that there is an actor, whose ids and name it reads.
  const lendo = !ator || layouts.carregando || textos.carregando

  return (
    <Pagina>
      <TituloDaPagina subtitulo="O cabeçalho, o rodapé, o estilo e as palavras de cada papel que a empresa imprime." />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os layouts')} />
      ) : lendo ? (
        <Esqueleto linhas={5} altura="h-20" />
      ) : (
        <EditorDoPapel
          key={papel}
          papel={papel}
          registro={layouts.data.find(({ id }) => id === papel)}
          textosGuardados={textos.data.find(({ id }) => id === papel)}
          assinaturas={assinaturas}
          contexto={`${ator.orgId}.${ator.uid}`}
          autor={{ uid: ator.uid, nome: ator.nome || ator.email || 'Administrador', email: ator.email || null }}
          podeMudar={atorPode(ator, 'editar')}
          aoAbrir={outro => trocar(comParametros({ r: outro === LAYOUT_GERAL ? '' : outro }), { replace: true })}
        />
      )}
    </Pagina>
  )
}
