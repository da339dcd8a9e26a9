/*
 * Previews a raise for the people who follow an instrument and, after confirmation, registers it
 * for those ticked. The version in force picks a calculator, which yields one row or none per
 * person; rows that enter can be ticked, and the rest explain why they do not. The ticked rows
 * feed the footer total, the confirmation text and the write, so all three speak of the same
 * people. Differences to be entered by hand are shown below the table.
 */
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import type { Instrumento } from '../../instrumentos'
import { quadroDeHoje } from '../cadastros'
import { colunaDeMarcar } from '../colunaDeMarcar'
import { TextoCorrido } from '../pecas'
import type { TelaDosSindicatos } from '../useTelaDosSindicatos'
import { cargosPorSubir } from './cargosPorSubir'
import { DiferencasAMao } from './DiferencasAMao'
import { calculadoraDoReajuste, type LinhaDoReajuste, versaoDoReajuste } from './linhasDoReajuste'
import { registrarReajuste } from './registrarReajuste'

/**
 * The single test for whether a row can be raised; the order, the checkboxes, the columns and the
 * selection all depend on it.
 */
const entra = ({ situacao }: LinhaDoReajuste) => situacao === 'entra'
/**
 * Adds the raises in centavos and formats once at the end: 250000 to 262500 plus 300000 to 315000
 * gives 27500. An empty list gives zero.
 */
const aumentoDe = (linhas: readonly LinhaDoReajuste[]) =>
  formatarCentavos(linhas.reduce((soma, linha) => soma + linha.novoCentavos - linha.atualCentavos, 0))

/**
 * The first part is always present, so the text is never empty; the two dates join it only when
 * they exist.
 */
const deOnde = ({ peloPiso, soDesde, corrige }: LinhaDoReajuste) =>
  [
    peloPiso ? 'pelo piso da tabela' : 'pelo percentual',
    soDesde && `desde ${diaBr(soDesde)}`,
    corrige && `corrigindo o reajuste de ${diaBr(corrige)}`,
  ]
    .filter(Boolean)
    .join(', ')

const COLUNAS: Coluna<LinhaDoReajuste>[] = [
  {
    key: 'atual',
    header: 'Salário hoje',
    align: 'right',
    render: ({ atualCentavos }) => formatarCentavos(atualCentavos),
  },
  {
    key: 'novo',
    header: 'Salário novo',
    align: 'right',
    // Rows that do not enter show a dash, so that their novoCentavos is not read as a promised
    // salary.
    render: linha => (entra(linha) ? formatarCentavos(linha.novoCentavos) : '—'),
  },
  {
    key: 'porque',
    header: 'Por quê',
    // A one-row array reuses the total's arithmetic, so this figure and the footer cannot
    // disagree. Without a trava to quote, the text says the salary is not below the piso.
    render: linha =>
      entra(linha) ? (
        `+ ${aumentoDe([linha])}, ${deOnde(linha)}`
      ) : (
        <TextoCorrido>{linha.trava ?? 'Nada a reajustar: o salário não está abaixo do piso.'}</TextoCorrido>
      ),
  },
]

function confirmar(escolhidas: readonly LinhaDoReajuste[], nome: string, inicio: Dia, hoje: Dia) {
  // The two dates are spelled out only when the raise is recorded after its start; on or before
  // that day the phrase is empty.
  const registro = hoje > inicio ? ` registrada em ${diaBr(hoje)}, com efeito desde ${diaBr(inicio)}` : ''
  const corrigidas = escolhidas.filter(({ corrige }) => corrige).length
  // Each caveat appears only if at least one chosen row calls for it. With neither, the joined
  // text is empty and the later filter drops it, leaving no blank paragraph in the message.
  const ressalvas = [
    escolhidas.some(({ soDesde }) => soDesde) &&
      'A quem entrou depois, teve outro aumento ou mudou de piso, de posto, de empresa ou de convenção, o efeito é desde esse dia.',
    corrigidas > 0 &&
      `${pluralizar(corrigidas, 'pessoa já tem', 'pessoas já têm')} o reajuste desta versão: troca-se o valor dele, e as datas ficam.`,
  ]
  return pedirConfirmacao({
    titulo: `Registrar o reajuste de ${pluralizar(escolhidas.length, 'pessoa', 'pessoas')}?`,
    tom: 'info',
    mensagem: [
      `Os salários sobem ${aumentoDe(escolhidas)} por mês no total, pela ${nome} (versão de ${diaBr(inicio)}).`,
      `Cada ficha ganha a mudança de contrato "Dissídio / convenção coletiva"${registro} — dá para ver e desfazer no histórico do contrato da ficha.`,
      ressalvas.filter(Boolean).join(' '),
      'Os meses já fechados NÃO são pagos agora: a diferença de cada mês aparece na Prévia da Folha, em "Diferenças do mês fechado", para conferir e confirmar.',
    ]
      .filter(Boolean)
      .join('\n\n'),
    confirmar: 'Registrar o reajuste',
    cancelar: 'Voltar',
  })
}

interface Props {
  tela: TelaDosSindicatos
  instrumento: Instrumento
  aoFechar: () => void
}

export function PreviaDoReajuste({ tela, instrumento, aoFechar }: Props) {
  const { gravar, gravando } = useGravacao()
  const marcados = useMarcados()
  const { hoje, pode } = tela
  // There may be no version to apply; the window still opens then, with an empty table and without
  // the manual differences.
  const versao = versaoDoReajuste(instrumento, hoje)
  const { calcular, linhas } = useMemo(() => {
    const calcular = versao ? calculadoraDoReajuste(tela, instrumento, versao) : () => null
    // A null result becomes an empty array, which flatMap removes; people this version does not
    // concern therefore leave no row. The array is new, so sorting it in place below touches no
    // shared data.
    const linhas = quadroDeHoje(tela).flatMap(ficha => calcular(ficha) ?? [])
    return {
      calcular,
      linhas: linhas.sort((a, b) => Number(entra(b)) - Number(entra(a)) || compararTexto(a.nome, b.nome)),
    }
  }, [tela, instrumento, versao])
  const queEntram = linhas.filter(entra)
  // Filters the rows that enter instead of trusting the marks: an id still ticked after its row
  // stopped entering is neither counted nor registered. Being a subset of queEntram also lets
  // 'mark all' compare just the two lengths.
  const escolhidas = queEntram.filter(({ id }) => marcados.ids.has(id))
  const { reajuste, bibliotecaConvencaoId } = versao?.clausulas ?? {}
  // A percentage of 0 or a missing one is falsy and gets left out of the subtitle, as is an absent
  // table.
  const oQueDa = [
    reajuste?.percentual && percentualEmTexto(reajuste.percentual),
    bibliotecaConvencaoId && 'piso da tabela',
  ]

  async function registrar() {
    // Nothing is written until the question is answered yes; the version check also narrows the
    // type for the lines below.
    if (!versao || !(await confirmar(escolhidas, instrumento.nome, versao.vigenteDe, hoje))) return
    // The last argument is the reminder about cargos whose base salary was left behind. It is
    // worked out before registrarReajuste starts, from the screen's current data and the salaries
    // from before the raise, which cargosPorSubir compares with each cargo when there is no table
    // piso.
    await gravar(() => registrarReajuste(escolhidas, calcular, hoje, cargosPorSubir(tela, versao, escolhidas)))
    // Cleared only after gravar resolves, so a rejection would leave the selection in place.
    marcados.definir([])
  }

  return (
    <Janela
      open
      size="xl"
      aoFechar={aoFechar}
      title="Prévia do reajuste"
      subtitulo={[instrumento.nome, versao && `versão de ${diaBr(versao.vigenteDe)}`, ...oQueDa]
        .filter(Boolean)
        .join(' · ')}
      sair="Fechar"
      footer={
        pode.decidirPeloQuadro ? (
          <span className="text-sm text-slate-700 tabular-nums">
            {escolhidas.length > 0 &&
              `${pluralizar(escolhidas.length, 'pessoa', 'pessoas')}: + ${aumentoDe(escolhidas)} por mês`}
          </span>
        ) : (
          <BotaoCancelar>Fechar</BotaoCancelar>
        )
      }
      principal={
        pode.decidirPeloQuadro && {
          rotulo: 'Registrar o reajuste',
          fazendo: 'Registrando…',
          gravando,
          disabled: !escolhidas.length,
          aoClicar: registrar,
        }
      }
    >
      <div data-sem-aviso className="flex flex-col gap-3">
        {pode.decidirPeloQuadro && queEntram.length > 0 && (
          <LinhaDeMarcar
            checked={escolhidas.length === queEntram.length}
            aoMudar={todas => marcados.definir(todas ? queEntram.map(({ id }) => id) : [])}
          >
            Marcar todos os que entram ({queEntram.length})
          </LinhaDeMarcar>
        )}
        <DataTable
          columns={[
            colunaDeMarcar<LinhaDoReajuste>(
              marcados,
              linha => pode.decidirPeloQuadro && entra(linha),
              ({ cargo }) => cargo,
            ),
            ...COLUNAS,
          ]}
          data={linhas}
          getRowId={({ id }) => id}
          emptyMessage="Ninguém segue esta versão. A aba Pessoas diz que convenção rege cada um."
        />
        {versao && <DiferencasAMao cadastros={tela} instrumento={instrumento} versao={versao} />}
      </div>
    </Janela>
  )
}
