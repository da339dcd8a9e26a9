/*
 * Sets what each contract's price promised against what the month delivered, one table row per
 * contract, with an expandable detail row underneath. The lines arrive already calculated; this
 * code only formats them, looks up client names and signed values in the registers, and offers the
 * same lines as a spreadsheet. Missing figures travel as null down to the cells, where they are
 * worded as missing instead of being shown as zero. With no lines, the table stays mounted but
 * hidden and a sentence takes its place.
 */
import { Fragment, useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import { formatarPercentual } from '@/data/texto/numeros'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { IconeDeGravidade } from '@/data/ui/avisos/gravidade'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { type LinhaDoConfronto, leituraPrevistoRealizado } from '../../margens/previstoRealizado'
import { Avisos } from '../quadro/CaixaDoAviso'
import { exportarPlanilha } from '../SaidasDoRelatorio'
import type { CadastrosDosRelatorios } from '../useCadastrosDosRelatorios'
import { planilhaDoConfronto } from './planilhas'

const CELULA = 'px-3 py-2 text-right align-top whitespace-nowrap tabular-nums'
/**
 * These must match, in number and order, the cells that Numeros renders: three pairs and the
 * difference. The detail row spans this length plus one for the contract column, now 5.
 */
const CABECALHOS = ['Receita', 'Custo', 'Margem', 'Diferença']

/**
 * Null means the figure is not known; a real 0 is formatted as money like any other amount.
 */
const valor = (centavos: number | null) => (centavos === null ? '— falta dado' : formatarCentavos(centavos))

/**
 * The forecast goes on top in small grey type and the actual below it. The support text accepts
 * false so that callers can write a condition followed by && and the text.
 */
const Par = ({ previsto, real, apoio }: { previsto: number | null; real: number | null; apoio?: string | false }) => (
  <td className={CELULA}>
    <div className="text-xs text-slate-500">{valor(previsto)}</div>
    {valor(real)}
    {apoio && <div className="text-xs text-slate-500">{apoio}</div>}
  </td>
)

function Numeros({ linha }: { linha: LinhaDoConfronto }) {
  // The credit line appears only above 0. A null difference means there is nothing to subtract,
  // and its cell says so; a difference of 0 is printed without a sign, in the same green as a
  // gain.
  const { abatimentoCreditoCentavos: credito, margemDiferencaCentavos: diferenca } = linha
  // The "before → after" text needs both percentages. The test is against null and not for
  // truthiness, so a margin of exactly 0 is still shown.
  const { margemPrevistaPct: prevista, margemRealizadaPct: realizada } = linha
  return (
    <>
      <Par
        previsto={linha.receitaPrevistaCentavos}
        real={linha.receitaFaturadaCentavos}
        apoio={credito > 0 && `${formatarCentavos(credito)} em nota de crédito`}
      />
      <Par previsto={linha.custoPrevistoCentavos} real={linha.custoRealizadoCentavos} />
      <Par
        previsto={linha.margemPrevistaCentavos}
        real={linha.margemRealizadaCentavos}
        apoio={
          prevista !== null &&
          realizada !== null &&
          `${formatarPercentual(prevista, 1)} → ${formatarPercentual(realizada, 1)}`
        }
      />
      {diferenca === null ? (
        <td className={CELULA}>sem os dois lados</td>
      ) : (
        <td className={juntarClasses(CELULA, 'font-medium', diferenca < 0 ? 'text-red-700' : 'text-emerald-700')}>
          {diferenca ? comSinal(diferenca) : formatarCentavos(0)}
        </td>
      )}
    </>
  )
}

/**
 * Explains one line: its reading, the explanations, what is missing and, when it applies, the
 * discount given at signing. The caller passes assinadoCentavos as 0 when the contract is not
 * found or has no monthly value, and that switches the discount notice off. With a formed price of
 * 1200000 and a signed value of 1000000 the notice appears; with equal values it does not.
 */
function Detalhe({ linha, assinadoCentavos }: { linha: LinhaDoConfronto; assinadoCentavos: number }) {
  // Without a formed price this becomes 0, which cannot exceed a positive signed value, so the
  // notice stays out.
  const preco = linha.precoDaFormacaoCentavos ?? 0
  return (
    <div className="flex flex-col gap-2 text-slate-700">
      <p className="font-medium">{leituraPrevistoRealizado(linha)}</p>
      {linha.explicacoes.map(explicacao => (
        <p key={explicacao}>· {explicacao}</p>
      ))}
      {linha.faltando.map(({ chave, texto, acao }) => (
        <Aviso key={chave}>
          <b>Falta:</b> {texto} {acao}
        </Aviso>
      ))}
      {assinadoCentavos > 0 && preco > assinadoCentavos && (
        <Aviso gravidade="impede">
          A formação de preço pedia {formatarCentavos(preco)}/mês e o contrato foi assinado por{' '}
          {formatarCentavos(assinadoCentavos)}. A diferença foi dada no desconto, não perdida na operação.
        </Aviso>
      )}
    </div>
  )
}

interface Props {
  mes: Mes
  linhas: readonly LinhaDoConfronto[]
  avisos: readonly string[]
  cadastros: CadastrosDosRelatorios
}

export function ConfrontoDosContratos({ mes, linhas, avisos, cadastros: { nomeDe, contratos } }: Props) {
  // Holds the id of the contract whose detail is open, so opening another contract closes the
  // previous one, and clicking the open one closes it. The same id finds the contract whose signed
  // value goes to Detalhe.
  const [aberto, abrir] = useState('')
  return (
    <Cartao>
      <CabecalhoDoCartao
        apoio="Em cima, o que o preço prometia; embaixo, o que o mês entregou."
        acoes={
          <BotaoDeExportar
            exportar={() => exportarPlanilha(planilhaDoConfronto(linhas, mes, nomeDe))}
            feito="Confronto exportado!"
            vazio="Sem contrato para exportar nesta competência."
          />
        }
      >
        Previsto × realizado dos contratos em {mesBr(mes)}
      </CabecalhoDoCartao>
      {!linhas.length && <p className="mb-3 text-sm text-slate-600">Nenhum contrato nesta competência.</p>}
      <div hidden={!linhas.length} className="relative mb-3 overflow-x-auto">
        <table className="w-full text-sm">
          <thead className="text-xs text-slate-600">
            <tr>
              <th className="py-2 text-left">Contrato</th>
              {CABECALHOS.map(cabecalho => (
                <th key={cabecalho} className={CELULA}>
                  {cabecalho}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {linhas.map(linha => (
              <Fragment key={linha.contratoId}>
                <tr
                  className={juntarClasses(
                    'border-t border-slate-100',
                    linha.comparavel ? 'text-slate-900' : 'text-slate-500',
                  )}
                >
                  <td className="min-w-44 py-2 align-top">
                    <button
                      type="button"
                      aria-expanded={aberto === linha.contratoId}
                      className="text-left hover:underline"
                      onClick={() => abrir(aberto === linha.contratoId ? '' : linha.contratoId)}
                    >
                      <span className="font-medium">{nomeDe('cliente', linha.clienteId) ?? '—'}</span>
                      <span className="flex items-center gap-1 text-xs">
                        contrato {linha.numero}
                        {linha.faltando.length > 0 && <IconeDeGravidade gravidade="atencao" />}
                      </span>
                    </button>
                  </td>
                  <Numeros linha={linha} />
                </tr>
                {aberto === linha.contratoId && (
                  <tr>
                    <td colSpan={CABECALHOS.length + 1} className="pb-3">
                      <Detalhe
                        linha={linha}
                        assinadoCentavos={contratos.find(({ id }) => id === aberto)?.valorMensalCentavos ?? 0}
                      />
                    </td>
                  </tr>
                )}
              </Fragment>
            ))}
          </tbody>
        </table>
      </div>
      <Avisos avisos={avisos} />
    </Cartao>
  )
}
