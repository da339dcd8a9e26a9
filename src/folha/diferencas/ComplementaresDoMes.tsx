/*
 * Lists a month's complementary payrolls, highest number first, and opens one of them in a window
 * with its people and their payslips to print. The list holds just the id of the open payroll and
 * looks the object up again in its props on every render, so what the parent passes down reaches
 * the window too. Cancelling asks for a reason, hands it to cancelarComplementar and reports by
 * toast; the rows change when new props arrive, not by local state. The window turns the chosen
 * lines into payslip documents and sends them to paper through the template that applies.
 */
import { useState } from 'react'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import { BotaoDeImprimir } from '@/data/papel/BotaoDeImprimir'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { ContextoDaFolha } from '../calculo/contexto'
import { empresaDoContracheque } from '../contracheques/contrachequeDoMes'
import { modeloQueVale } from '../contracheques/papel/configDeContracheques'
import { renderizarNoModelo } from '../contracheques/papel/modelosDaEmpresa'
import { paraImprimir } from '../contracheques/papel/renderizar'
import { useConfigDeContracheques } from '../contracheques/papel/useConfigDeContracheques'
import { COLUNAS_DA_COMPLEMENTAR } from './colunasDaComplementar'
import { contrachequeDaComplementar } from './contrachequeDaComplementar'
import { avisosDaComplementarNoEsocial } from './folhaComplementar'
import { cancelarComplementar } from './gravarComplementar'
import { MINIMO_DO_MOTIVO_DO_ACERTO } from './recados'
import type { FolhaComplementar } from './tipos'

interface Props {
  complementares: readonly FolhaComplementar[]
  /**
   * Passed through to the window, which takes the employee records and companies for the payslips
   * from it.
   */
  contexto: ContextoDaFolha
  /**
   * Governs the cancel button alone: viewing the people and printing do not depend on it.
   */
  podeCancelar: boolean
}

export function ComplementaresDoMes({ complementares, contexto, podeCancelar }: Props) {
  const notificar = useToast()
  const [abertaId, setAbertaId] = useState('')
  // If the id is no longer in the list, find gives undefined and the window goes away instead of
  // showing a stale copy.
  const aberta = complementares.find(({ id }) => id === abertaId)
  // This return has to stay below the hooks, which React needs to run in the same order on every
  // render.
  if (!complementares.length) return null

  async function cancelar({ id, numero }: FolhaComplementar) {
    const motivo = await pedirTexto({
      titulo: `Cancelar a complementar nº ${numero}?`,
      tom: 'perigo',
      mensagem: 'As diferenças voltam a ficar por acertar. Não cancele uma complementar cujo dinheiro já saiu.',
      rotulo: 'Motivo do cancelamento',
      minimo: MINIMO_DO_MOTIVO_DO_ACERTO,
      maximo: 500,
      confirmar: 'Cancelar a complementar',
      cancelar: 'Voltar',
    })
    // A null answer stops here, before anything is sent to be cancelled.
    if (motivo === null) return
    // Both outcomes are handled in one then, so a refused cancellation becomes an error toast and
    // the promise still resolves; the click handler does not wait for it.
    await cancelarComplementar(id, motivo).then(
      () => notificar(`Complementar nº ${numero} cancelada. As diferenças voltam ao painel "Corrigir sem reabrir".`),
      erro => notificar(`Não foi cancelada: ${motivoDoErro(erro)}.`, 'error'),
    )
  }

  // toSorted returns a new array, so the readonly prop keeps its order: numbers 1, 2, 3 are shown
  // as 3, 2, 1.
  return (
    <ul aria-label="Folhas complementares" className="text-sm">
      {complementares
        .toSorted((a, b) => b.numero - a.numero)
        .map(complementar => {
          const { id, numero, linhas, totalLiquidoCentavos, pagamentoEm, canceladaEm } = complementar
          // A cancelled payroll stays in the list with its stamp and can still be opened. It loses
          // the cancel button, and the cancellation reason, when there is one, takes the place of
          // the original one.
          return (
            <li
              key={id}
              className="flex flex-wrap items-center gap-x-3 gap-y-2 border-t border-slate-200 py-2.5 last:pb-0"
            >
              <div className="min-w-0 flex-1 basis-64">
                <span className="mr-2 font-medium text-slate-900">Complementar nº {numero}</span>
                {canceladaEm && <Selo>Cancelada</Selo>}
                <p className="text-xs text-slate-600">
                  {pluralizar(linhas.length, 'pessoa', 'pessoas')} · {formatarCentavos(totalLiquidoCentavos)} líquido ·
                  pagamento em {diaBr(pagamentoEm)} · {complementar.motivoCancelamento ?? complementar.motivo}
                </p>
              </div>
              <Botao variante="escritorio" onClick={() => setAbertaId(id)}>
                Ver as pessoas
              </Botao>
              {podeCancelar && !canceladaEm && (
                <Botao variante="escritorio" onClick={() => cancelar(complementar)}>
                  Cancelar
                </Botao>
              )}
            </li>
          )
        })}
      {aberta && <PessoasDaComplementar complementar={aberta} contexto={contexto} aoFechar={() => setAbertaId('')} />}
    </ul>
  )
}

interface PropsDasPessoas {
  complementar: FolhaComplementar
  contexto: ContextoDaFolha
  aoFechar: () => void
}

/**
 * For a cancelled payroll the window shows the table of people alone: the print footer and both
 * notices depend on canceladaEm being empty.
 */
function PessoasDaComplementar({ complementar, contexto, aoFechar }: PropsDasPessoas) {
  const notificar = useToast()
  const ajustes = useConfigDeContracheques()
  const { numero, competencia, pagamentoEm, opcaoEsocial, criadaPorNome, criadaEm, motivo, canceladaEm } = complementar

  // Tells the print button whether the paper opened: true when abrirPapel reported no problem,
  // false after showing that problem as a toast.
  function imprimir(linhas: Readonly<FolhaComplementar['linhas']>): boolean {
    const docs = linhas.map(linha => {
      // A person may have no record in quadro any more; the payslip is then built with a null
      // ficha. The payroll's own company comes first, and the one derived from the record is used
      // when the payroll has none.
      const ficha = contexto.quadro.get(linha.funcionarioId) ?? null
      const empresaId = complementar.empresaId || contexto.empresaDe(ficha ?? {})
      const empresa = empresaDoContracheque(contexto.empresas.find(({ id }) => id === empresaId))
      return contrachequeDaComplementar({ doc: complementar, linha, empresa, ficha })
    })
    // One template serves the whole batch, so it is chosen once from the payroll, outside the loop
    // that resolves the company line by line.
    const modelo = modeloQueVale(ajustes, complementar.empresaId ?? '', 'complementar')
    const problema = abrirPapel(paraImprimir(renderizarNoModelo(modelo, docs)), 'os contracheques')
    if (problema) notificar(problema, 'error')
    return !problema
  }

  return (
    <Janela
      open
      footer={
        !canceladaEm && (
          <BotaoDeImprimir itens={complementar.linhas} rotulo="Imprimir os contracheques" aoImprimir={imprimir} />
        )
      }
      size="lg"
      aoFechar={aoFechar}
      title={`Complementar nº ${numero} de ${mesBr(competencia)}`}
      subtitulo={`Gravada por ${criadaPorNome} em ${diaBr(criadaEm)}: ${motivo}`}
    >
      <DataTable columns={COLUNAS_DA_COMPLEMENTAR} data={complementar.linhas} getRowId={l => l.funcionarioId} />
      {!canceladaEm && (
        <Aviso gravidade="info" className="mt-4">
          {avisosDaComplementarNoEsocial(opcaoEsocial, competencia, pagamentoEm).join(' ')}
        </Aviso>
      )}
      {!canceladaEm && (
        <Aviso className="mt-2">
          O custo dela ({formatarCentavos(complementar.totalCustoCentavos)}) foi para o Contas a Pagar, por posto. Para
          que cada pessoa veja o seu no portal, publique-os em "Contracheques", escolhendo "Folha complementar".
        </Aviso>
      )}
    </Janela>
  )
}
