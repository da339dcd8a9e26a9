/*
 * Shows one person's payslip and vacation receipts for the month and prints them. Both components
 * take their figures and branding from a shared hook and wait for the needed readings before
 * printing, so a click made during loading is answered with the data that arrives. In both cases a
 * copy the person has already responded to can take the place of a newly built page. Failures in
 * printing end up as an error toast.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { LayoutTemplate, Printer } from 'lucide-react'
import { useMemo, useState } from 'react'
import { dadosDoRecibo } from '@/afastamentos/ferias/calcularPeriodoDeFerias'
import type { TrabalhoDoAquisitivo } from '@/afastamentos/ferias/mediaDasFerias'
import { papelDoReciboDeFerias } from '@/afastamentos/ferias/papelDoRecibo'
import type { Funcionario } from '@/cadastro/tipos'
import { oRespondidoOuODeAgora, useDocumentosRespondidos } from '@/comunicacao/publicados/useCopiasRespondidas'
import { useImpressaoDepoisDeLer } from '@/comunicacao/publicados/useImpressaoDepoisDeLer'
import type { Dia } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { abrirPapel } from '@/data/papel/abrir'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { ContextoDaFolha } from '../../calculo/contexto'
import { riscoDoPostoDela } from '../../calculo/pessoaDaPrevia'
import type { ReciboDeFeriasDoMes } from '../../calculo/tipos'
import { contaComoSalario } from '../../lancamentos/lancamentosDoMes'
import type { LinhaDaPrevia } from '../../previa/lista/linhasDaPrevia'
import type { Previa } from '../../previa/tipos'
import { ContrachequesRespondidos } from '../ContrachequesRespondidos'
import { idDoContracheque } from '../contracheque'
import { empresaDoContracheque } from '../contrachequeDoMes'
import { demonstrativoDePagamento } from '../demonstrativoDePagamento'
import { contaDeQueDepende, dadosDoHolerite, situacaoDosValores } from '../holeritesDaPrevia'
import { modeloQueVale } from '../papel/configDeContracheques'
import { renderizarNoModelo } from '../papel/modelosDaEmpresa'
import { paraImprimir } from '../papel/renderizar'
import { useConfigDeContracheques } from '../papel/useConfigDeContracheques'
import { useContrachequesAImprimir } from '../useContrachequesAImprimir'
import { BlocoDeFerias } from './BlocoDeFerias'
import { JanelaDosModelos } from './JanelaDosModelos'

interface Props {
  previa: Previa
  linha: LinhaDaPrevia
}

/**
 * Gathers what both components need to print: the payslip data, the branding and the error notice.
 */
function usePapelDaPessoa({ previa, linha }: Props) {
  const notify = useToast()
  const daCasa = marcaDaIdentidade(useIdentidadeVisual())
  const dados = dadosDoHolerite(previa.contexto, linha)
  // Uses || so that an empty company logo, and not just a missing one, falls back to the house
  // logo.
  const marca: MarcaDoPapel = { ...daCasa, logoDataUrl: dados.empresa?.logoDataUrl || daCasa.logoDataUrl }
  const avisar = (erro: unknown) => notify(mensagemDeErro(erro, 'imprimir'), 'error')
  return { dados, marca, avisar }
}

export function ContrachequeDaPessoa({ previa, linha }: Props) {
  const { dados, marca, avisar } = usePapelDaPessoa({ previa, linha })
  const [nosModelos, setNosModelos] = useState(false)
  // Keeps the same one-item array while linha is unchanged, since it feeds both the hook below and
  // the models window.
  const linhas = useMemo(() => [linha], [linha])
  const { docs, publicados, erro } = useContrachequesAImprimir(previa, linhas)
  const ajustes = useConfigDeContracheques()
  // Reading ends when docs arrive or when it fails. The error is passed on as null so that it does
  // not block printing: with no docs, the statement built from the current data is used.
  const aindaLe = { carregando: (!docs && !erro) || ajustes.carregando, erro: null }
  const modelo = modeloQueVale(ajustes, linha.empresaId, 'mensal')
  const id = idDoContracheque(linha.empresaId, previa.contexto.competencia, 'mensal', linha.func.id)
  // What must be loaded depends on whether the line is frozen: the test prints a frozen one while
  // the preview is still recalculating.
  const conta = contaDeQueDepende(previa, dados.congelado)
  const imprimir = useDepoisDeLer(estadoDasLeituras(conta, aindaLe), () => {
    // A copy marked as received is printed in the company's chosen model; otherwise the statement
    // is built from the current figures. In the test, moving the salary from 3000,00 to 4000,00
    // switches from the first to the second.
    const conferido = docs?.find(({ recebido }) => recebido)
    const papel = conferido
      ? paraImprimir(renderizarNoModelo(modelo, [conferido]))
      : demonstrativoDePagamento(dados, marca)
    recusarSe(abrirPapel(papel, 'o holerite'))
  })
  return (
    <>
      <div className="flex flex-wrap items-center gap-2 rounded-md border border-slate-200 p-3">
        <p className="min-w-0 flex-1 basis-56 text-xs text-slate-600">
          {situacaoDosValores(Number(dados.congelado), 1)}
        </p>
        <Botao variante="escritorio" icone={<Printer size={14} />} onClick={() => void imprimir().catch(avisar)}>
          Imprimir holerite
        </Botao>
        <Botao variante="escritorio" icone={<LayoutTemplate size={14} />} onClick={() => setNosModelos(true)}>
          Outros modelos
        </Botao>
        {nosModelos && <JanelaDosModelos previa={previa} linhas={linhas} aoFechar={() => setNosModelos(false)} />}
      </div>
      <ContrachequesRespondidos
        id={id}
        funcionarioId={linha.func.id}
        publicado={publicados.get(id)}
        empresa={empresaDoContracheque(dados.empresa)}
        modelo={modelo}
      />
    </>
  )
}

/** O mês só lê as batidas dele: a média das horas do aquisitivo sai no recibo da ficha. */
const semOPonto = (contexto: ContextoDaFolha, ficha: Funcionario, dia: Dia): TrabalhoDoAquisitivo => ({
  batidas: [],
  diarias: [],
  contratos: [],
  lotacoes: contexto.escalas.get(ficha.id) ?? [],
  postos: [...contexto.postos.values()],
  riscoDoPosto: riscoDoPostoDela(contexto, ficha)(dia),
  lancamentos: contexto.lancamentos.get(ficha.id)?.filter(contaComoSalario),
})

export function FeriasDaPessoa({ previa, linha }: Props) {
  const { dados, marca, avisar } = usePapelDaPessoa({ previa, linha })
  const { ponto, config, baseLegal } = previa.contexto
  const { func: ficha, r, empresa } = dados
  const respondidos = useDocumentosRespondidos(ficha.id)
  const abrirPapelLido = useImpressaoDepoisDeLer()

  // Only the id is taken from the clicked receipt. The vacation is looked up again once the
  // preview is ready, because it may have changed or gone while the click was waiting.
  const imprimir = useDepoisDeLer(previa, ({ feriasId }: ReciboDeFeriasDoMes) => {
    const ferias = ponto.ferias.get(ficha.id)?.find(({ id }) => id === feriasId)
    if (!ferias) throw recusa('Estas férias não estão mais na ficha: não há recibo a imprimir.')
    // Goes without clock punches, so the receipt built here has no averages drawn from them; the
    // risk of the post is taken on the first day of the vacation.
    const trabalho = semOPonto(previa.contexto, ficha, ferias.inicio)
    const recibo = dadosDoRecibo({ ferias, ficha, empresa, parametros: config, trabalho }, baseLegal)
    // The calculation reports a problem as a value, turned here into a refusal so that it reaches
    // the same notice as other failures.
    if ('erro' in recibo) throw recusa(recibo.erro)
    const deAgora = papelDoReciboDeFerias(recibo, marca)
    // Returning the promise lets a failure in this later reading reach the catch on the click.
    return abrirPapelLido(async () => {
      // Responded documents cover all kinds for this person, so they are narrowed to vacation
      // receipts whose reference is this vacation's start date.
      const destas = (await respondidos.lidos()).filter(
        ({ tipo, referencia }) => tipo === 'recibo_ferias' && referencia === ferias.inicio,
      )
      return oRespondidoOuODeAgora(deAgora, destas, marca.logoDataUrl)
    }, 'o recibo')
  })

  // Without vacation data in the month's result, nothing is rendered.
  return (
    r.ferias && (
      <BlocoDeFerias ferias={r.ferias} inss={r.inss} aoImprimir={recibo => void imprimir(recibo).catch(avisar)} />
    )
  )
}
