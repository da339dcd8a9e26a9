/*
 * Draws the window that confirms the closing of a month's payroll: the totals, the payment day
 * and, in a reopened month, who is recalculated. The marks and the scope feed one plan, the plan
 * gives each person's line, and the lines give both the totals on screen and the signature handed
 * to aoConfirmar, so the two cannot drift apart. Nothing is saved here; the buttons only pass the
 * choices on. Both stay off until acertos is known, because who starts marked depends on it.
 */
import { useMemo, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { competenciaPorExtenso, mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso, AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Janela } from '@/data/ui/janelas/Janela'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { mesDoPagamento } from '../../calculo/descontos'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { acertosPorPessoa } from '../../diferencas/acertos'
import type { useAcertos } from '../../diferencas/useAcertos'
import { diaDePagamentoDoSalario } from '../../parametros/diasDePagamento'
import type { Previa } from '../../previa/tipos'
import { validarDiaDaFolha } from '../diaDoPagamento'
import { avisoDoDiaDaDiferenca, faltaPagar } from '../partesDoPagamento'
import {
  assinaturaDasLinhas,
  corpoDoFechamento,
  linhaAFechar,
  planoDoFechamento,
  porPagarNaReaberta,
} from '../planoDoFechamento'
import { primeirosNomes } from '../travasDoFechamento'
import { CampoDoPagamento } from './CampoDoPagamento'
import { quemMudou } from './quemRecalcular'
import type { EscolhasDaJanela } from './useFecharFolha'

const ALCANCES = [
  {
    valor: 'escolhidos',
    titulo: 'Só as pessoas marcadas',
    ajuda: 'Recalculadas com o salário com que foram pagas. As outras ficam com a linha paga.',
  },
  { valor: 'todos', titulo: 'Todo mundo', ajuda: 'A empresa inteira, com o cadastro e o ponto de hoje.' },
] as const

/** Fechada sem o dia, o que se diga agora é o de todos, e não só o de quem entra. */
function avisoDeQuemEntra(entram: readonly PessoaDaPrevia[], diaDosOutros: Dia | null | undefined): string | null {
  if (!entram.length) return null
  const nomes = primeirosNomes(entram.map(({ func, r }) => `${func.nome} (${formatarCentavos(r.liquido)})`))
  const [entra, lhe] = entram.length > 1 ? ['entram', 'lhes'] : ['entra', 'lhe']
  // With no day for the others this part is null or undefined and drops out, so the sentence ends
  // in "falta pagar-lhe." and does not speak of a day the others do not have.
  const dia = diaDosOutros && `: diga acima o dia em que se ${lhe} paga. Os outros ficam com o deles`
  return `${nomes} ${entra} nesta folha já paga, e falta pagar-${lhe}${dia ?? ''}.`
}

interface Props {
  previa: Previa
  /**
   * Goes on to quemMudou, where it helps decide which rows are locked and which start marked.
   */
  podeRefazer: boolean
  /** O que deste mês já se acertou noutras folhas. */
  acertados: ReturnType<typeof useAcertos>
  /**
   * pagamentoEm arrives null when the person closes without the date.
   */
  aoConfirmar: (escolhas: EscolhasDaJanela) => void
  aoFechar: () => void
}

export function JanelaDeFechar({
  previa,
  podeRefazer,
  acertados: { acertos, erro: semAcertos },
  aoConfirmar,
  aoFechar,
}: Props) {
  const { competencia, contexto, pessoas } = previa
  // Taken from the plan without any choice, so the earlier closing, and the day suggested from it,
  // do not vary with the marks.
  const { anterior } = useMemo(() => planoDoFechamento(contexto), [contexto])
  // Undefined until someone touches the field, which lets the suggested day follow the data. An
  // empty string counts as typed and is kept.
  const [digitado, setDigitado] = useState<string>()
  const [alcance, setAlcance] = useState<(typeof ALCANCES)[number]['valor']>('escolhidos')
  // Holds only what the person changed by hand. The rest follow deSaida, so the starting marks
  // still come out right when acertos arrives after the window opens.
  const [marcas, setMarcas] = useState<Record<string, boolean>>({})
  // Null while acertos is unread, which is not the same as an empty list: null blocks the closing,
  // while an empty list says that nobody's pay changed.
  const mudaram = useMemo(
    () => acertos && quemMudou(previa, podeRefazer, acertosPorPessoa(acertos, competencia)),
    [previa, podeRefazer, acertos, competencia],
  )
  const quemEntra = useMemo(
    () => avisoDeQuemEntra(porPagarNaReaberta(contexto, pessoas), anterior?.pagamentoEm),
    [contexto, pessoas, anterior],
  )
  // Signature and totals come from the same lines in the same memo; computing them apart could
  // confirm an amount other than the one shown. por and em go blank because only the lines and
  // totals of this body are used here.
  const { reaberta, escolhidos, assinatura, folha } = useMemo(() => {
    // A mark removed by hand is false, not undefined, so ?? keeps it: false wins over a deSaida of
    // true.
    const marcadas = (mudaram ?? []).flatMap(({ id, deSaida }) => ((marcas[id] ?? deSaida) ? id : []))
    const plano = planoDoFechamento(contexto, alcance === 'escolhidos' ? marcadas : null)
    const linhas = pessoas.map(pessoa => linhaAFechar(plano, pessoa))
    return {
      reaberta: !!plano.anterior,
      escolhidos: plano.escolhidos && [...plano.escolhidos],
      assinatura: assinaturaDasLinhas(linhas),
      folha: corpoDoFechamento(plano, linhas, { por: '', em: '' }),
    }
  }, [contexto, pessoas, mudaram, marcas, alcance])
  const diaDaDiferenca = avisoDoDiaDaDiferenca(anterior?.pagamentoEm, anterior?.reabertaEm)
  // The day already paid comes first, then the one set for the company's salaries, and a blank
  // field when there is neither.
  const diaDeSempre =
    anterior?.pagamentoEm ?? diaDePagamentoDoSalario(contexto.config, contexto.empresaId, competencia) ?? ''
  // O que falta pagar não saiu no dia que já passou: só quem fecha sabe em qual sai.
  const outroDia = diaDaDiferenca && faltaPagar(folha.linhas.map(({ r }) => ({ ...r, centavos: r.liquido })))
  // What was typed wins. Otherwise, with a past payment on 05/05 and someone still to be paid, the
  // field starts blank instead of repeating 05/05; with nobody to pay, it shows 05/05.
  const dia = digitado ?? (outroDia ? '' : diaDeSempre)
  const { iso, erro } = validarDiaDaFolha(dia, competencia, anterior, contexto.hoje)
  // Compared with the start of the chosen date: for 2026-05, the day 2026-05-05 passes and
  // 2026-06-01 brings up the IRRF warning, unless the notice about the difference is already
  // there.
  const mesDoImposto = mesDoPagamento(contexto.config, contexto.empresaId, competencia)
  // Both wait for mudaram, even when the scope is everyone. Only the second also needs a valid
  // day.
  const botoes = (
    <>
      <Botao
        variante="secundario"
        disabled={!mudaram}
        onClick={() => aoConfirmar({ pagamentoEm: null, escolhidos, assinatura })}
      >
        Fechar sem a data
      </Botao>
      <Botao disabled={!iso || !mudaram} onClick={() => aoConfirmar({ pagamentoEm: iso, escolhidos, assinatura })}>
        Fechar com esta data
      </Botao>
    </>
  )
  // The sentence saying that nobody changed needs all three: the scope limited to the marked, a
  // list that was read and is empty, and nobody entering the payroll. While mudaram is null
  // neither it nor the list appears.
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={`Fechar a folha de ${competenciaPorExtenso(competencia)}`}
      subtitulo={contexto.empresas.find(({ id }) => id === contexto.empresaId)?.nome}
      footer={botoes}
    >
      <div className="flex flex-col gap-4">
        <div data-descreve-a-janela>
          <Indicadores
            itens={[
              {
                rotulo: 'Líquido',
                valor: formatarCentavos(folha.totalLiquidoCentavos),
                apoio: pluralizar(folha.linhas.length, 'pessoa', 'pessoas'),
              },
              { rotulo: 'Custo total', valor: formatarCentavos(folha.totalCustoCentavos) },
            ]}
          />
        </div>
        <div>
          <CampoDoPagamento dia={dia} erro={erro} aoMudar={setDigitado} />
          {diaDaDiferenca && <AvisoEmLinha>{diaDaDiferenca}</AvisoEmLinha>}
          {!diaDaDiferenca && iso && !iso.startsWith(mesDoImposto) && (
            <AvisoEmLinha>
              O IRRF desta folha foi calculado para um pagamento em {mesBr(mesDoImposto)}. Se ela se paga sempre neste
              dia, diga-o em Parâmetros DP; neste mês, confira o imposto com o contador.
            </AvisoEmLinha>
          )}
        </div>
        {reaberta && <CartoesDeOpcao rotulo="Quem recalcular" valor={alcance} opcoes={ALCANCES} aoMudar={setAlcance} />}
        {quemEntra && <AvisoEmLinha>{quemEntra}</AvisoEmLinha>}
        {semAcertos && (
          <Aviso>Não consegui ler o que deste mês já se acertou noutras folhas ({motivoDoErro(semAcertos)}).</Aviso>
        )}
        {escolhidos && mudaram?.length === 0 && !quemEntra && (
          <p className="text-sm text-slate-600">Com o salário com que foi paga, a conta de ninguém mudou.</p>
        )}
        {escolhidos && mudaram && (
          <ListaLonga itens={mudaram} idDe={({ id }) => id}>
            {({ id, nome, detalhe, travada, deSaida }) => (
              <LinhaDeMarcar
                checked={marcas[id] ?? deSaida}
                disabled={travada}
                detalhe={detalhe}
                aoMudar={marcada => setMarcas({ ...marcas, [id]: marcada })}
              >
                {nome}
              </LinhaDeMarcar>
            )}
          </ListaLonga>
        )}
      </div>
    </Janela>
  )
}
