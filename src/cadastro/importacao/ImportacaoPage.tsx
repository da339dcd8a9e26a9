/*
 * Puts together the import page, with one tab to read and check a spreadsheet and another to clean
 * the register, chosen by aba in the address. The import's state comes from useImportacaoAtual,
 * and an import without a resultado counts as running. While it runs, its progress shows on both
 * tabs, the cleanup waits and the employee collection isn't requested. A chosen file goes through
 * lerPlanilhaDePessoas and, if it has people, on to ConferenciaDaPlanilha.
 */
import { useCallback, useMemo, useState } from 'react'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useNavegar } from '@/shell/inicio/navegar'
import { useParametrosDP } from '../parametros'
import { ConferenciaDaPlanilha, type PlanilhaEscolhida } from './ConferenciaDaPlanilha'
import { EscolhaDaPlanilha } from './EscolhaDaPlanilha'
import { FaxinaDoCadastro } from './FaxinaDoCadastro'
import { esquecerImportacao, useImportacaoAtual } from './importacaoAtual'
import type { CadastroParaImportar } from './importarPessoas'
import { lerPlanilhaDePessoas, type PlanilhaDePessoas } from './lerPlanilha'
import { ProgressoDaImportacao } from './ProgressoDaImportacao'
import { ResultadoDaImportacao } from './ResultadoDaImportacao'

/**
 * O cadastro inteiro, como está no servidor, menos enquanto a importação anda: refazer a lista a cada ficha gravada
 * travaria a página.
 */
function useCadastro(importando: boolean) {
  const parametros = useParametrosDP()
  // The argument changes instead of the call being skipped, because a hook can't be called
  // conditionally.
  const fichas = useColecaoConferida(importando ? semColecao : 'funcionarios')
  const empresas = useColecaoConferida('empresas')
  // The object keeps its identity until one of its three parts changes, so whoever receives
  // cadastro can depend on it as a whole.
  return useMemo(() => ({ parametros, fichas, empresas }), [parametros, fichas, empresas])
}

/**
 * Swaps the picker for the check once a file is read. During an import the page hides this
 * component instead of unmounting it, so the chosen sheet is kept; moving to the cleanup tab does
 * unmount it and drops the sheet.
 */
function Planilha({ cadastro }: { cadastro: CadastroParaImportar }) {
  const notify = useToast()
  const [lendo, setLendo] = useState(false)
  const [escolhida, setEscolhida] = useState<PlanilhaEscolhida | null>(null)
  // The updater reads the current state, so the callback needs no dependencies and keeps one
  // identity. After a discard atual is null, and && leaves it null.
  const trocarColunas = useCallback(
    (colunas: PlanilhaDePessoas['colunas']) =>
      setEscolhida(atual => atual && { ...atual, planilha: { ...atual.planilha, colunas } }),
    [],
  )

  async function ler(arquivo: File) {
    setLendo(true)
    try {
      const planilha = await lerPlanilhaDePessoas(arquivo)
      // A sheet without people isn't kept, so the picker stays in place for another file.
      if (planilha.totalLinhas === 0) notify('Não achei nenhuma pessoa na primeira aba desta planilha.', 'error')
      else setEscolhida({ arquivo: arquivo.name, planilha })
      // The last import's result goes away once a new file has been read, even one without people.
      // If reading throws, this is skipped and the old result stays.
      esquecerImportacao()
    } catch (erro) {
      notify(mensagemDeErro(erro, 'ler a planilha'), 'error')
    } finally {
      // Runs after success and failure alike; otherwise one unreadable file would leave the picker
      // stuck as reading.
      setLendo(false)
    }
  }

  return escolhida ? (
    <ConferenciaDaPlanilha
      escolhida={escolhida}
      cadastro={cadastro}
      aoTrocarColunas={trocarColunas}
      aoDescartar={() => setEscolhida(null)}
    />
  ) : (
    <EscolhaDaPlanilha lendo={lendo} aoEscolher={ler} />
  )
}

/** Traz pessoas de uma planilha e limpa o que planilhas antigas deixaram no cadastro. */
export function ImportacaoPage() {
  const navegar = useNavegar()
  const [endereco, trocarEndereco] = useParametrosDaUrl()
  const importacao = useImportacaoAtual()
  const importando = !!importacao && !importacao.resultado
  const cadastro = useCadastro(importando)
  const { fichas, empresas, parametros } = cadastro
  // Any other value of aba, or none, means the spreadsheet tab.
  const naFaxina = endereco.get('aba') === 'faxina'
  // Only the first failure in this order is shown. A string is displayed as it is; anything else
  // goes through mensagemDeErro.
  const falha = parametros.erro ?? fichas.semAcesso ?? fichas.erro ?? empresas.erro

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Importar colaboradores"
        subtitulo="Traga as pessoas de uma planilha e tire do cadastro o que sobrou de planilhas antigas."
        acoes={
          <Botao variante="secundario" onClick={() => void navegar('/app/funcionarios')}>
            Ver colaboradores
          </Botao>
        }
      />
      <Segmentos
        rotulo="O que fazer"
        valor={naFaxina ? 'faxina' : 'planilha'}
        opcoes={{ planilha: 'Planilha', faxina: 'Faxina do cadastro' }}
        aoMudar={aba => trocarEndereco(aba === 'faxina' ? { aba } : {}, { replace: true })}
      />
      {falha && (
        <ErroComTentar mensagem={typeof falha === 'string' ? falha : mensagemDeErro(falha, 'ler o cadastro')} />
      )}
      {importando && <ProgressoDaImportacao {...importacao} />}
      {naFaxina ? (
        importando ? (
          <Vazio titulo="A faxina espera a importação terminar" />
        ) : (
          !falha && <FaxinaDoCadastro {...fichas} />
        )
      ) : (
        <>
          {importacao && <ResultadoDaImportacao {...importacao} />}
          <div hidden={importando}>
            <Planilha cadastro={cadastro} />
          </div>
        </>
      )}
    </Pagina>
  )
}
