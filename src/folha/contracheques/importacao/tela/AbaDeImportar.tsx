/*
 * Draws the import tab, from choosing the spreadsheets to the result of the last recording. The
 * state lives in useImportacao: newly picked files enter through juntar, later changes go through
 * escolher, and the rows that come back decide what is shown. With rows there is the review panel;
 * without them, the latest imports. A user who may not edit sees just a notice.
 */
import { Upload } from 'lucide-react'
import { useRef } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { quantidadeComNome } from '@/data/calendario/textos'
import { comPontos } from '@/data/texto/basico'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { PROGRAMA_DE_FORA } from '../../../programaDeFora'
import type { PropsDaAba } from '../../central/useCadastros'
import { COLUNAS, type Coluna, OBRIGATORIAS } from '../colunas'
import { TIPOS_DE_IMPORTACAO } from '../tipos'
import { ArquivosDaImportacao } from './ArquivosDaImportacao'
import { ConferenciaDaImportacao } from './ConferenciaDaImportacao'
import { UltimasImportacoes } from './UltimasImportacoes'
import { type ResultadoDaImportacao, useImportacao } from './useImportacao'

interface Props extends PropsDaAba {
  /**
   * Receives the destination as text parameters, such as the tab, the month and the year.
   */
  irPara: (parametros: Record<string, string>) => void
}

/**
 * Tells what the finished import did. The publication part may be missing, so everything read from
 * it is guarded, and the counts of published payslips then stay out of the sentence.
 */
function Resultado({ resultado, irPara }: { resultado: ResultadoDaImportacao } & Pick<Props, 'irPara'>) {
  const { gravados, retirados, publicacao, competencia: mes, tipo, hora, naoSairam } = resultado
  // Leads to the month view of the payslip type that this import type maps to. The year is taken
  // from the first four characters of the month.
  const ver = () => irPara({ aba: 'mes', entregar: TIPOS_DE_IMPORTACAO[tipo].tipo, mes, ano: mes.slice(0, 4) })
  // Zero counts of withdrawn or non-closing payslips are passed on as falsy values instead of
  // text. The recorded count is given even when it is zero, as happens when the file had nothing
  // new.
  const contagem = comPontos(
    quantidadeComNome(gravados, 'gravado', 'gravados'),
    publicacao && quantidadeComNome(publicacao.publicados, 'publicado', 'publicados'),
    publicacao?.naoFecham && quantidadeComNome(publicacao.naoFecham, 'não fecha', 'não fecham'),
    retirados && quantidadeComNome(retirados, 'retirado', 'retirados'),
  )
  const botao = (
    <Botao variante="secundario" onClick={ver}>
      Ver os contracheques
    </Botao>
  )
  // The two notices cover what the counts cannot explain: payslips held back because one from the
  // system's own closing prevails, and people withdrawn from the list whose payslip remains on the
  // portal.
  return (
    <>
      <Aviso gravidade="certo" papel="status" acoes={botao}>
        Importação das {hora}: {contagem}.
      </Aviso>
      {!!publicacao?.doFechamento && (
        <Aviso>
          {quantidadeComNome(publicacao.doFechamento, 'não foi publicado', 'não foram publicados')}: a pessoa já recebeu
          o contracheque do fechamento do sistema, que é o que vale.
        </Aviso>
      )}
      {naoSairam.length > 0 && (
        <Aviso>Saíram da lista, mas continuam publicados no portal: {naoSairam.join(', ')}.</Aviso>
      )}
    </>
  )
}

function ColunasEsperadas({ modeloDeFora, ajustes }: { modeloDeFora: string } & Pick<Props, 'ajustes'>) {
  const notify = useToast()
  // Runs when the field loses focus. An unchanged name stops at the comparison and saves nothing;
  // a failed save shows a toast, so the rejected promise does not go unhandled.
  const guardar = (nome: string) =>
    nome !== modeloDeFora &&
    ajustes.salvarModeloDeFora(nome).catch(erro => notify(mensagemDeErro(erro, 'gravar o nome do modelo'), 'error'))
  // Each COLUNAS entry starts with the main heading, and the others are listed as alternatives.
  // OBRIGATORIAS holds groups, so flattening it puts an asterisk on every member, even where one
  // of the group is enough; the sentence about CPF and Matrícula explains that case.
  return (
    <details className="rounded-lg border border-slate-200 bg-white px-4 py-3 text-sm text-slate-600">
      <summary className="cursor-pointer font-medium text-slate-900">Como a planilha deve ser</summary>
      <p className="my-2">
        Uma linha por verba, cada uma dizendo de quem é. As colunas com * são obrigatórias; entre CPF e Matrícula, basta
        uma.
      </p>
      <ul className="mb-3 gap-6 space-y-1 sm:columns-2">
        {Object.entries(COLUNAS).map(([coluna, [nome, ...outros]]) => (
          <li key={coluna}>
            <b className="font-medium text-slate-900">
              {nome}
              {OBRIGATORIAS.flat().includes(coluna as Coluna) && ' *'}
            </b>
            {outros.length > 0 && ` (ou ${outros.join(', ')})`}
          </li>
        ))}
      </ul>
      <CampoForm label={`Nome e versão do modelo no ${PROGRAMA_DE_FORA}`} className="max-w-sm">
        <CampoTexto defaultValue={modeloDeFora} maxLength={80} onBlur={({ target }) => guardar(target.value.trim())} />
      </CampoForm>
    </details>
  )
}

export function AbaDeImportar({ cadastros, ajustes, podeMexer, irPara }: Props) {
  // Lets the visible button open the file picker by clicking the selector's input.
  const seletor = useRef<HTMLInputElement>(null)
  const importacao = useImportacao(cadastros)
  const { arquivos, linhas, erro, resultado, etapa, andamento, escolher, juntar } = importacao
  // Name used in the instructions and in the file errors while the setting is missing or blank.
  const modeloDeFora = ajustes.cfg.modeloDeFora || 'Contracheque'
  // Has to stay below the hooks: React needs the same hooks in the same order on each render, and
  // podeMexer may change between renders.
  if (!podeMexer) return <Aviso gravidade="info">Seu acesso não permite importar contracheques.</Aviso>
  // The fieldset is disabled while there is progress to show, which blocks the native controls
  // inside it, so files and choices cannot be changed through them halfway through a step. The
  // column help sits outside and can still be opened. The choose button is the primary one only
  // until there are rows, when the review panel brings its own main action.
  return (
    <>
      {resultado && <Resultado resultado={resultado} irPara={irPara} />}
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      <BarraDeAndamento rotulo={etapa} andamento={andamento} />
      <fieldset disabled={!!andamento} className="min-w-0 space-y-4">
        <div className="flex flex-wrap items-center justify-between gap-3">
          <p className="text-sm text-slate-600">
            No {PROGRAMA_DE_FORA}, exporte o modelo "{modeloDeFora}" como "XLS/XLSX Dados Arquivo". Nada é gravado antes
            de você conferir.
          </p>
          <Botao
            variante={linhas.length ? 'secundario' : 'primario'}
            icone={<Upload size={16} />}
            onClick={() => seletor.current?.click()}
          >
            Escolher arquivos
          </Botao>
          <SeletorDeArquivo
            ref={seletor}
            multiple
            accept=".xls,.xlsx,.csv"
            aria-label="Planilhas de contracheques"
            aoEscolher={juntar}
          />
        </div>
        <ArquivosDaImportacao
          arquivos={arquivos}
          modeloDeFora={modeloDeFora}
          aoMudar={restam => escolher({ arquivos: restam })}
        />
        {linhas.length > 0 && <ConferenciaDaImportacao importacao={importacao} empresas={cadastros.empresas} />}
      </fieldset>
      <ColunasEsperadas modeloDeFora={modeloDeFora} ajustes={ajustes} />
      {!linhas.length && <UltimasImportacoes />}
    </>
  )
}
