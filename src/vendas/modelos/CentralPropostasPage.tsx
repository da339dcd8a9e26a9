/*
 * Shows the proposal centre: presentations, company texts, text models, saved versions and
 * measured numbers, one tab at a time. The outer component reads the two collections and mounts
 * Central only when both have arrived without error. Central keeps the editing state above the
 * tabs, so the texts, models and history tabs work on the same draft. The layer being edited feeds
 * the example proposal, whose data goes to the text panels, the preview and the presentation
 * cards.
 */
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import type { ModeloDeApresentacao } from '../apresentacao/resolverApresentacao'
import { useMedirAgora } from '../medidos/useMedirAgora'
import { CAMADA_VAZIA, juntarCamadas, type ModeloDeTextos } from '../propostas/camadas'
import { useIndicadoresDaOperacao } from '../propostas/useIndicadoresDaOperacao'
import { AbaApresentacoes } from './apresentacoes/AbaApresentacoes'
import { HistoricoDosTextos } from './HistoricoDosTextos'
import { ModelosDeTextos } from './ModelosDeTextos'
import { NumerosMedidos } from './NumerosMedidos'
import { PreviaDaProposta } from './PreviaDaProposta'
import { PainelDosTextos } from './textos/PainelDosTextos'
import { useExemplo } from './useExemplo'
import { useTextosEmEdicao } from './useTextosEmEdicao'

const ABAS = {
  apresentacoes: 'Apresentações',
  textos: 'Textos da empresa',
  modelos: 'Modelos de textos',
  historico: 'Histórico',
  numeros: 'Números medidos',
}

export function CentralPropostasPage() {
  const textos = useCollection('propostas_textos')
  const apresentacoes = useCollection('propostas_apresentacoes')
  // One failed read is enough to replace the whole page with the error; when both fail, the texts'
  // error is the one shown.
  const erro = textos.erro ?? apresentacoes.erro
  return (
    <Pagina>
      <TituloDaPagina subtitulo="O que toda proposta reaproveita: a apresentação, os textos e os números da operação." />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os modelos de proposta')} />
      ) : textos.carregando || apresentacoes.carregando ? (
        <Esqueleto linhas={3} altura="h-40" />
      ) : (
        <Central textos={textos.data} apresentacoes={apresentacoes.data} />
      )}
    </Pagina>
  )
}

interface Props {
  textos: readonly ModeloDeTextos[]
  apresentacoes: readonly ModeloDeApresentacao[]
}

function Central({ textos, apresentacoes }: Props) {
  const { ator, orgId, uid, profile } = useAuth()
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  // Read apart from the two collections above: its loading and its error hold back only the
  // numbers tab, and the other tabs open without waiting for it. The example receives whatever
  // indicadores holds meanwhile.
  const { indicadores, meses, leitura: medidos } = useIndicadoresDaOperacao()
  const medicao = useMedirAgora()
  // Signs what gets saved. The fields fall back to empty strings, so they are strings even before
  // a profile exists.
  const quem = { uid: uid ?? '', nome: profile?.nome ?? '', email: profile?.email ?? '' }
  // Called here and not inside a tab: tabs unmount on a switch, and a draft kept in one of them
  // would be lost with it.
  const emEdicao = useTextosEmEdicao({ orgId, guardados: textos, autor: quem })
  // With no ator the three permissions are false, so the page still opens but offers no editing,
  // creating or deleting.
  const pode = {
    editar: !!ator && atorPode(ator, 'editar'),
    criar: !!ator && atorPode(ator, 'inserir'),
    apagar: !!ator && atorPode(ator, 'excluir'),
  }
  const { camadaDaEmpresa, modelo } = emEdicao
  // The example follows what is open. On the models tab with a model open, the model's layer goes
  // over the company's; on the other tabs the company's layer goes alone, even if a model is still
  // open. The memo keeps the same object while its inputs stay the same, so unrelated renders do
  // not hand a new layer to useExemplo.
  const camada = useMemo(
    () => (aba === 'modelos' && modelo ? juntarCamadas(camadaDaEmpresa, modelo.camada) : camadaDaEmpresa),
    [aba, modelo, camadaDaEmpresa],
  )
  const { marca, dados } = useExemplo(camada, indicadores)
  // The texts tab has the preview in every case, the models tab only with a model open. With
  // modelo null the models tab therefore gets neither the second column nor the preview.
  const comPrevia = aba === 'textos' || (aba === 'modelos' && modelo !== null)
  return (
    <>
      <Segmentos rotulo="Parte da central" valor={aba} opcoes={ABAS} aoMudar={setAba} />
      {aba === 'apresentacoes' && <AbaApresentacoes modelos={apresentacoes} dados={dados} quem={quem} pode={pode} />}
      {(aba === 'textos' || aba === 'modelos') && (
        <div className={comPrevia ? 'grid items-start gap-5 xl:grid-cols-2' : undefined}>
          {aba === 'textos' ? (
            <SecaoDaPagina className="flex flex-col gap-4">
              <PainelDosTextos
                camada={camadaDaEmpresa}
                abaixo={CAMADA_VAZIA}
                valores={dados.valores}
                aoMudar={pode.editar ? emEdicao.mudarEmpresa : undefined}
              />
              {pode.editar && (
                <BarraDeSalvar
                  rotulo="Salvar os textos"
                  mudou={emEdicao.empresaMudou}
                  salvando={emEdicao.gravando}
                  podeGravar
                  aoSalvar={() => void emEdicao.salvarEmpresa()}
                  aoDescartar={emEdicao.largarEmpresa}
                />
              )}
            </SecaoDaPagina>
          ) : (
            <ModelosDeTextos emEdicao={emEdicao} daEmpresa={camadaDaEmpresa} valores={dados.valores} pode={pode} />
          )}
          {comPrevia && (
            <div className="xl:sticky xl:top-4">
              <PreviaDaProposta dados={dados} marca={marca} />
            </div>
          )}
        </div>
      )}
      {aba === 'historico' && (
        <HistoricoDosTextos emEdicao={emEdicao} podeEditar={pode.editar} aoCarregar={() => setAba('textos')} />
      )}
      {aba === 'numeros' &&
        (medidos.erro ? (
          <ErroComTentar mensagem={mensagemDeErro(medidos.erro, 'ler os números medidos')} />
        ) : medidos.carregando ? (
          <Esqueleto linhas={3} />
        ) : (
          <NumerosMedidos
            indicadores={indicadores}
            meses={meses}
            atualizando={medicao.atualizando}
            aoAtualizar={medicao.atualizar}
          />
        ))}
    </>
  )
}
