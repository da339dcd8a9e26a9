/*
 * Renders the payroll preview page for one month, which the address picks when it holds a valid
 * one and a hook's default picks otherwise. The month and the selected company feed the preview
 * hook, and what that hook returns (preview, progress, error, stopped state) decides which blocks
 * are drawn. A preview counts as complete once it carries its checkup, and the download, payslip
 * and closing actions are mounted from that point on. Changing the month writes to the address,
 * which then flows back down as the new month.
 */
import { Fragment, useMemo, useState } from 'react'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { veOndeTodosTrabalham } from '@/escalas/jornada/semPosto'
import { AvisoDosOutrosPostos } from '@/escalas/postos/AvisoDosOutrosPostos'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { EmpresaDoEndereco } from '@/shell/empresa/EmpresaDoEndereco'
import { useCsvDaPrevia } from '../contas/csvDaPrevia'
import { ContrachequesDoMes } from '../contracheques/janelas/ContrachequesDoMes'
import { noMes } from '../enderecoDoMes'
import { AcoesDoMesFechado, FecharACompetencia } from '../fechamento/fechar/AcoesDoFechamento'
import { MesDaPrevia } from './MesDaPrevia'
import { JanelaDoEnquadramento } from './paineis/JanelaDoEnquadramento'
import { planilhaDeCompraDoVt } from './planilhaDeCompraDoVt'
import type { Previa } from './tipos'
import { useMesAoAbrir } from './useMesAoAbrir'
import { usePrevia } from './usePrevia'

/**
 * Builds the "Mais" menu from the entries this user may use on this month. The window for
 * classifying job titles lives beside the menu, so its open state survives the menu closing.
 */
function MaisAcoes({ previa }: { previa: Previa }) {
  const { ator } = useAuth()
  const avisar = useToast()
  const [enquadrando, setEnquadrando] = useState(false)
  const baixarCsv = useCsvDaPrevia(previa)
  const baixarCompra = useDepoisDeLer(previa, () => planilhaDeCompraDoVt(previa.contexto))
  // Takes the download and a phrase for it, and returns the click handler. A rejected download
  // ends as an error toast built from that phrase, for example "montar o arquivo", instead of an
  // unhandled rejection.
  const baixar = (arquivo: () => Promise<void>, oQue: string) => () =>
    arquivo().catch(erro => avisar(mensagemDeErro(erro, oQue), 'error'))
  // Quem só vê alguns postos mandaria para fora a conta errada de quem trabalha nos outros; a do mês fechado é a que se pagou.
  const veTodos = veOndeTodosTrabalham()
  // Each entry is either an object or false, and the filter at the end drops the false ones.
  // Someone who does not see all posts, on an open month and without the dpParametros permission,
  // ends up with an empty list.
  const itens = [
    (veTodos || previa.fechada) && {
      id: 'contador',
      rotulo: 'Arquivo do contador (CSV)',
      aoClicar: baixar(baixarCsv, 'montar o arquivo'),
    },
    veTodos && { id: 'vt', rotulo: 'Planilha de compra do VT', aoClicar: baixar(baixarCompra, 'montar a planilha') },
    !!ator &&
      atorPode(ator, 'dpParametros') && {
        id: 'cargos',
        rotulo: 'Enquadrar os cargos',
        // Merely flips the state; the window is mounted below while it is true and unmounted when
        // it closes, so it starts afresh each time.
        aoClicar: () => setEnquadrando(true),
      },
  ].filter(item => !!item)
  // Without entries there is no menu button at all, rather than one that opens onto nothing.
  if (!itens.length) return null
  return (
    <>
      <MenuDeAcoes
        rotulo={
          <>
            <span className="max-sm:hidden">Mais</span>
            <span className="sm:hidden">Planilhas e cargos</span>
          </>
        }
        rotuloAcessivel="Mais ações da folha: planilhas e cargos"
        itens={itens}
      />
      {enquadrando && <JanelaDoEnquadramento previa={previa} aoFechar={() => setEnquadrando(false)} />}
    </>
  )
}

/**
 * Draws the page for a month already known to be valid. The month and company together form the
 * key of the actions and of the month's body, so changing either one remounts them and no local
 * state, such as an open window, carries over to another payroll.
 */
function PreFolha({ competencia }: { competencia: Mes }) {
  const [endereco, setEndereco] = useParametrosDaUrl()
  const { empresaSelecionada, empresasVisiveis } = useEmpresa()
  // The company's name goes in the subtitle when the address itself names a company; a selection
  // made without that parameter leaves the subtitle out.
  const soDela = endereco.get('empresa') && empresasVisiveis.find(({ id }) => id === empresaSelecionada)?.nome
  const { previa, primeirasDeAntes, andamento, erro, parada, parar, continuar } = usePrevia(
    competencia,
    empresaSelecionada,
  )
  // A preview without its checkup is still partial: the month's body may show it, but the progress
  // bar stays and the action buttons wait. Once it is complete, an error no longer hides the
  // numbers; the warning says they are the earlier ones.
  const inteira = previa?.checkup ? previa : null
  // São dezenas de meses a oferecer, e a tela desenha-se a cada leitura que chega.
  const campoDoMes = useMemo(
    () => <CampoMes setas valor={competencia} aoMudar={mes => setEndereco(noMes(mes), { replace: true })} />,
    [competencia, setEndereco],
  )
  // There are rows from before to show but no new preview yet. The body is drawn with those rows,
  // the bar reads "Conferindo…" and the skeleton is left out.
  const conferindo = !previa && primeirasDeAntes.length > 0
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Pré-folha"
        subtitulo={soDela && `Só ${soDela}`}
        acoes={
          <>
            {campoDoMes}
            {inteira && (
              <Fragment key={`${competencia} ${empresaSelecionada}`}>
                <OutrasAcoes>
                  <MaisAcoes previa={inteira} />
                  <ContrachequesDoMes previa={inteira} />
                  <AcoesDoMesFechado previa={inteira} />
                </OutrasAcoes>
                <FecharACompetencia previa={inteira} />
              </Fragment>
            )}
          </>
        }
      />
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro} {inteira && 'Os números abaixo são os de antes, e o mês não fecha assim.'}
        </Aviso>
      )}
      <AvisoDosOutrosPostos />
      {parada && (
        <Vazio
          titulo="A conta foi parada"
          dica="Escolha outro mês ou outra empresa, ou continue de onde parou."
          acao={<Botao onClick={continuar}>Continuar a conta</Botao>}
        />
      )}
      {!inteira && !erro && !parada && (
        <BarraDeAndamento
          rotulo={
            conferindo ? 'Conferindo…' : andamento ? 'Calculando a folha…' : 'Lendo o ponto e os cadastros do mês…'
          }
          andamento={andamento ?? { feitos: 0, total: 0 }}
          aoParar={parar}
        />
      )}
      {(inteira || ((previa || conferindo) && !parada && !erro)) && (
        <MesDaPrevia key={`${competencia} ${empresaSelecionada}`} previa={previa} primeirasDeAntes={primeirasDeAntes} />
      )}
      {!previa && !conferindo && !erro && !parada && <Esqueleto linhas={8} altura="h-14" />}
    </Pagina>
  )
}

function PreFolhaDoMes() {
  const [endereco] = useParametrosDaUrl()
  const pedido = endereco.get('mes')
  const aoAbrir = useMesAoAbrir()
  // The address is free text, so a missing or malformed month falls back to the hook's one. While
  // that is still empty, the title and a skeleton are shown and the preview hook is not yet
  // mounted.
  const competencia = ehMes(pedido) ? pedido : aoAbrir
  if (competencia) return <PreFolha competencia={competencia} />
  return (
    <Pagina>
      <TituloDaPagina titulo="Pré-folha" />
      <Esqueleto linhas={8} altura="h-14" />
    </Pagina>
  )
}

export const PreFolhaPage = () => (
  <EmpresaDoEndereco>
    <PreFolhaDoMes />
  </EmpresaDoEndereco>
)
