/*
 * Runs the creation of a signing document as a sequence of steps: document, people, fields and
 * review. NovoDocumento waits for the settings and models, then mounts Assistente, which opens a
 * blank or duplicated draft and gives it to useNovoDocumento. That hook's result holds the draft,
 * the current step, the problems and the outcome, and each step component receives its slice of it
 * with callbacks to change it. Once there is a result, the steps give way to the result panel.
 */
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { useConfigAssinaturas } from '../ajustes/useConfigAssinaturas'
import { CHAVE_DO_RASCUNHO_COPIADO, lerRascunhoCopiado } from '../envelope/copia'
import { AvisoSemCanal } from '../pecas/AvisoSemCanal'
import { PassosDoEnvio } from '../pecas/PassosDoEnvio'
import type { AssinaturasConfig, ModeloDeAssinatura } from '../tipos'
import { useCapacidadesDeEnvio } from '../useCapacidadesDeEnvio'
import { EscolhaDoModelo } from './EscolhaDoModelo'
import { PainelDoResultado } from './PainelDoResultado'
import { PassoDasPessoas } from './PassoDasPessoas'
import { PassoDeRevisao } from './PassoDeRevisao'
import { PassoDoDocumento } from './PassoDoDocumento'
import { PassoDosArquivos } from './PassoDosArquivos'
import { PassoDosCampos } from './PassoDosCampos'
import { PASSO, PASSOS, problemasDoEnvio, type RascunhoDoEnvio, rascunhoNovo } from './rascunho'
import { useNovoDocumento } from './useNovoDocumento'

/** O que "Duplicar" deixou, ou um envio em branco. */
function abrirRascunho(config: AssinaturasConfig): { inicial: RascunhoDoEnvio; erro: string } {
  // The blank draft is built first because it is also the fallback when nothing was copied or the
  // copy cannot be read; in the second case the message goes along to be shown above the steps.
  const novo = rascunhoNovo(config)
  const copiado = lerRascunhoCopiado(sessionStorage.getItem(CHAVE_DO_RASCUNHO_COPIADO))
  if (!copiado) return { inicial: novo, erro: '' }
  if ('erro' in copiado) return { inicial: novo, erro: copiado.erro }
  const { estado, pessoas, campos } = copiado
  // The copy brings no file content, so pages, size and bytes start empty and the state is
  // 'enviando' rather than ready. The origem 'duplicado' tells these files apart from ones chosen
  // on the device.
  const arquivos = copiado.arquivos.map(arquivo => ({
    ...arquivo,
    paginas: 0,
    bytes: null,
    tamanho: 0,
    estado: 'enviando' as const,
    erro: null,
    origem: 'duplicado' as const,
  }))
  return { inicial: { ...estado, arquivos, pessoas, campos }, erro: '' }
}

/**
 * True for a search of "?novo=1", false for "?novo=0" or an empty search.
 */
const ficaNoEnvio = ({ search }: { search: string }) => new URLSearchParams(search).get('novo') === '1'

interface PropsDoAssistente {
  config: AssinaturasConfig
  modelos: readonly ModeloDeAssinatura[]
  /** O modelo com que se chegou aqui. */
  modeloId: string
}

function Assistente({ config, modelos, modeloId }: PropsDoAssistente) {
  // The lazy initialiser reads the copy once, and inicial keeps the same reference for the
  // component's whole life, which the comparison in comecarPeloModelo relies on. Removal waits for
  // the effect, because React may run an initialiser twice in development and the second run would
  // find nothing.
  const [{ inicial, erro }] = useState(() => abrirRascunho(config))
  const capacidades = useCapacidadesDeEnvio()
  const envio = useNovoDocumento({ inicial, modelos, config, capacidades })
  const { nomeExibicao } = useIdentidadeVisual()
  const topo = useRef<HTMLDivElement>(null)
  // A model with no ativo value counts as active; only an explicit false hides it from the
  // selector. The hook still receives the full list.
  const modelosAtivos = modelos.filter(({ ativo }) => ativo !== false)
  // Models without a folder contribute an empty array, which flatMap drops. Folders 'RH', '' and
  // 'RH' give ['RH', 'RH']: repeats are kept.
  const pastasDosModelos = useMemo(() => modelos.flatMap(({ pasta }) => pasta || []), [modelos])
  const { rascunho, mudar, arquivos, passo, problemas, resultado, enviando } = envio

  // Lida, a cópia não volta a aparecer no próximo documento novo.
  useEffect(() => sessionStorage.removeItem(CHAVE_DO_RASCUNHO_COPIADO), [])
  // As an effect event it sees the latest draft and modeloId without making the effect run again
  // on every edit. The test is by reference: a draft replaced by any change is no longer inicial,
  // and the model is then not applied over it.
  const comecarPeloModelo = useEffectEvent(() => {
    // O modelo pode só chegar à segunda tentativa: o que entretanto se escreveu fica.
    if (rascunho === inicial) envio.usarModelo(modeloId)
  })
  // Reduced to a boolean so the effect depends on the model's arrival, not on each new modelos
  // array. It can be true from the first render, or turn true after a retry.
  const chegouOModelo = modelos.some(({ id }) => id === modeloId)
  useEffect(() => {
    if (chegouOModelo) comecarPeloModelo()
  }, [chegouOModelo])
  // Leaving asks for confirmation once there is a file, a person or a title, and stops asking when
  // the result exists, since nothing is left to lose.
  usePerguntaAoSair({
    alterada: !resultado && (rascunho.arquivos.length > 0 || rascunho.pessoas.length > 0 || !!rascunho.titulo),
    salvando: enviando,
    // A destination that still carries novo=1 counts as staying in this document, so it is not
    // treated as leaving.
    saiDoRegistro: destino => !ficaNoEnvio(destino),
  })

  // Waits for the hook to finish with the step before scrolling, so the scroll follows the content
  // then on screen. The ref is optional because the result panel does not render that element.
  async function ir(destino: number) {
    await envio.irParaOPasso(destino)
    topo.current?.scrollIntoView({ behavior: 'smooth', block: 'start' })
  }

  if (resultado)
    return (
      <SecaoDaPagina>
        <PainelDoResultado
          resultado={resultado}
          titulo={rascunho.titulo.trim()}
          empresa={nomeExibicao}
          pessoas={rascunho.pessoas}
        />
      </SecaoDaPagina>
    )
  // A text model hides the file step, as its document comes from the text. The problems under the
  // steps are those the hook holds for the current attempt; the review step instead computes the
  // list for the whole draft, so the shared warning is left out there. Back and Continue both go
  // through ir, and on the first step Back becomes a link to the list.
  return (
    <div ref={topo} className="flex scroll-mt-20 flex-col gap-4">
      <PassosDoEnvio passos={PASSOS} atual={passo} aoIr={destino => void ir(destino)} podeIr={envio.podeIr} />
      {erro && <Aviso papel="alert">{erro}</Aviso>}
      <SecaoDaPagina className="flex flex-col gap-5">
        {passo === PASSO.documento && (
          <>
            <AvisoSemCanal capacidades={capacidades} />
            {modelosAtivos.length > 0 && (
              <EscolhaDoModelo
                modelos={modelosAtivos}
                modelo={envio.modelo}
                aoEscolher={envio.usarModelo}
                livres={envio.livres}
                aoPreencher={envio.mudarLivre}
                empresa={envio.empresaDoDocumento}
              />
            )}
            {envio.modelo?.tipo !== 'texto' && (
              <PassoDosArquivos
                arquivos={rascunho.arquivos}
                recusados={arquivos.recusados}
                lendo={arquivos.lendo}
                aoAdicionar={escolhidos => void arquivos.adicionar(escolhidos)}
                aoRemover={arquivos.remover}
                aoTentarDeNovo={arquivos.tentarDeNovo}
              />
            )}
            <PassoDoDocumento
              rascunho={rascunho}
              mudar={mudar}
              pastasDosModelos={pastasDosModelos}
              travarEspelho={inicial.modo !== 'espelho'}
            />
          </>
        )}
        {passo === PASSO.pessoas && (
          <PassoDasPessoas
            rascunho={rascunho}
            mudar={mudar}
            mudarPessoas={envio.mudarPessoas}
            modelo={envio.modelo}
            faltaAEmpresa={envio.faltaAEmpresa}
            dispensarEmpresa={envio.dispensarEmpresa}
            config={config}
            capacidades={capacidades}
          />
        )}
        {passo === PASSO.campos && (
          <PassoDosCampos
            rascunho={rascunho}
            modelo={envio.modelo}
            mudar={mudar}
            posicionando={envio.ocupado}
            notas={envio.notas}
            esquecerNota={envio.esquecerNota}
            marcarPosicionado={envio.marcarPosicionado}
          />
        )}
        {passo === PASSO.revisao && (
          <PassoDeRevisao
            estado={rascunho}
            mudar={mudar}
            problemas={problemasDoEnvio(rascunho, capacidades)}
            enviando={enviando}
            erroDoEnvio={envio.erroDoEnvio}
            aoEnviar={() => void envio.enviar()}
          />
        )}
        {problemas.length > 0 && passo !== PASSO.revisao && (
          <Aviso papel="alert">
            <p className="font-medium">Antes de continuar, falta resolver:</p>
            <ul className="list-disc pl-5">
              {problemas.map(problema => (
                <li key={problema}>{problema}</li>
              ))}
            </ul>
          </Aviso>
        )}
        <div className="flex flex-wrap justify-between gap-2">
          {passo > 0 ? (
            <Botao variante="secundario" disabled={enviando || envio.ocupado} onClick={() => void ir(passo - 1)}>
              Voltar
            </Botao>
          ) : (
            <LinkDeRota to="/app/assinaturas" className="alvo inline-flex items-center text-sm text-slate-600">
              Cancelar
            </LinkDeRota>
          )}
          {passo < PASSO.revisao && (
            <Botao disabled={envio.ocupado} onClick={() => void ir(passo + 1)}>
              Continuar
            </Botao>
          )}
        </div>
      </SecaoDaPagina>
    </div>
  )
}

/** Um documento novo para assinar: arquivos, pessoas, campos e envio. */
export function NovoDocumento() {
  // The config feeds the initial draft only once, when Assistente mounts, so opening must wait for
  // it as well as for the models.
  const { config, carregando, erro } = useConfigAssinaturas()
  const modelos = useCollection('assinaturas_modelos')
  const [parametros] = useParametrosDaUrl()
  // Depois de aberto, uma leitura que se repete não leva o que já se escreveu.
  const [abriu, setAbriu] = useState(false)
  // Set during render, which React allows for a component's own state: it renders again at once,
  // and the !abriu test stops a loop. The flag never returns to false, so a retry that puts
  // modelos back into loading does not unmount Assistente and discard its draft.
  if (!abriu && !carregando && !modelos.carregando) setAbriu(true)
  return (
    <Pagina>
      <TituloDaPagina titulo="Novo documento" />
      {erro && <Aviso>Não consegui ler os ajustes das assinaturas: valem os padrões.</Aviso>}
      {modelos.erro && <ErroComTentar mensagem={mensagemDeErro(modelos.erro, 'ler os modelos')} />}
      {abriu ? (
        <Assistente config={config} modelos={modelos.data} modeloId={parametros.get('modelo') ?? ''} />
      ) : (
        <Esqueleto linhas={4} altura="h-20" />
      )}
    </Pagina>
  )
}
