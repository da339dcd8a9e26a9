/*
 * Chooses between two screens from the id of the open model: the editor, for someone who may
 * write, or the tabbed list, with the paper in a window for someone who may only read. Stored
 * records pass through comoModelo before they are used, and the resulting list feeds the lookup of
 * the open model, the company tab and the references that the ready-made tab receives as used. A
 * new model gets its id while its editor is on screen, so the first save has to change the URL
 * without replacing that editor.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import { criaModelos, mudaOModelo } from './direitos'
import { EditorDoModelo, MODELO_NOVO } from './EditorDoModelo'
import { MeusModelos } from './MeusModelos'
import type { ModeloGuardado } from './modelo'
import { modeloDeDocumentoEmBranco } from './modeloNovo'
import { normalizarModeloDeDocumento } from './normalizar'
import { PapelDeExemplo } from './PainelLateral'
import { ModelosProntos } from './prontos/ModelosProntos'
import { modeloProntoComoModelo } from './prontos/modelosProntosDeDocumento'

const ABAS = { meus: 'Modelos da empresa', prontos: 'Modelos prontos' }

/** Também os antigos e os estragados se abrem; o que não tem nome nem blocos não aparece. */
const comoModelo = (guardado: ModeloGuardado): ModeloGuardado[] => {
  const modelo = normalizarModeloDeDocumento(guardado)
  const { id, versao, atualizadoEmISO, atualizadoPor } = guardado
  // A record that cannot be normalized yields an empty list, which flatMap drops. A missing or
  // zero versao becomes 1, since 0 is what the editor receives as versaoInicial for a model not
  // yet stored.
  return modelo ? [{ ...modelo, id, versao: versao || 1, atualizadoEmISO, atualizadoPor }] : []
}

export function LayoutDeDocumentosPage() {
  const { ator } = useAuth()
  const { data, carregando, erro } = useCollection('modelos_documentos')
  const { data: empresas } = useCollection('empresas')
  const modelos = useMemo(() => data.flatMap(comoModelo), [data])
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  const { aberto, abrir, voltar } = useRegistroAberto('modelo')
  const [, trocar] = useParametrosDaUrl()
  const [nascido, setNascido] = useState<string | null>(null)
  const [visto, setVisto] = useState<string | null>(null)
  const autor = { uid: ator?.uid ?? '', nome: ator?.nome || ator?.email || 'Administrador' }
  const guardado = modelos.find(({ id }) => id === aberto)
  const cria = !!ator && criaModelos(ator)
  // With no stored record, an unknown id counts as writable, so it reaches the notice below that
  // the model no longer exists. MODELO_NOVO without the right to create is refused, and the list
  // is shown instead.
  const escreve = guardado ? !!ator && mudaOModelo(ator, guardado) : aberto !== MODELO_NOVO || cria
  /** Quem só consulta abre o papel, e não o editor. */
  const papel = guardado && !escreve ? guardado : visto && modeloProntoComoModelo(visto)

  if (aberto && escreve && !carregando && !erro) {
    // Right after the first save the URL can already carry the new id while the collection has not
    // brought the record yet. Comparing with nascido keeps the missing-model notice from taking
    // the editor's place in that gap.
    const ehDaqui = aberto === MODELO_NOVO || aberto === nascido
    if (!guardado && !ehDaqui)
      return (
        <Pagina>
          <Vazio
            titulo="Este modelo não existe mais."
            acao={
              <Botao variante="secundario" onClick={voltar}>
                Voltar aos modelos
              </Botao>
            }
          />
        </Pagina>
      )
    return (
      <EditorDoModelo
        // O modelo que acaba de ganhar id continua no mesmo editor, com o que se escreveu enquanto ele se gravava.
        key={ehDaqui ? MODELO_NOVO : aberto}
        id={aberto === MODELO_NOVO ? null : aberto}
        inicial={guardado ?? modeloDeDocumentoEmBranco()}
        versaoInicial={guardado?.versao ?? 0}
        empresas={empresas}
        autor={autor}
        aoVoltar={voltar}
        aoNascer={id => {
          // Goes together with the URL change: once aberto is the new id, ehDaqui must still be
          // true, or the key would change and remount the editor, losing what was typed during the
          // save. With replace, the new-model address is not left behind as a history entry.
          setNascido(id)
          trocar(comParametros({ modelo: id }), { replace: true })
        }}
      />
    )
  }
  return (
    <Pagina>
      <TituloDaPagina
        subtitulo="Declarações, termos, avisos e contratos: escritos uma vez, emitidos com número para quem for preciso."
        acoes={
          cria && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => abrir(MODELO_NOVO)}>
              Novo modelo
            </Botao>
          )
        }
      />
      <Segmentos rotulo="Modelos" valor={aba} opcoes={ABAS} aoMudar={setAba} />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os modelos')} />}
      {carregando && <Esqueleto linhas={6} altura="h-14" />}
      {!carregando && !erro && aba === 'meus' && (
        <MeusModelos modelos={modelos} empresas={empresas} autor={autor} abrir={abrir} />
      )}
      {!carregando && !erro && aba === 'prontos' && (
        <ModelosProntos
          usados={new Set(modelos.flatMap(({ referencia }) => referencia ?? []))}
          autor={autor}
          podeCopiar={cria}
          abrir={abrir}
          ver={setVisto}
        />
      )}
      {papel && (
        <Janela open aoFechar={papel === guardado ? voltar : () => setVisto(null)} title={papel.nome} size="lg">
          <PapelDeExemplo modelo={papel} empresas={empresas} />
        </Janela>
      )}
    </Pagina>
  )
}
