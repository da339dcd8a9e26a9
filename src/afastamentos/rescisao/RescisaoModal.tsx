/*
 * Opens the settlement window for one person and picks which of two views fills it. The window
 * reads the person's record and, for an earlier contract, swaps it for the record as it stood in
 * that contract. The body then looks up the terminations of that record: a current one is shown as
 * confirmed, otherwise the open form appears. Redoing or rectifying brings the form back over the
 * confirmed one, filled with its earlier choices, and confirming passes warnings and the last day
 * upwards.
 */
import { useState } from 'react'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Janela } from '@/data/ui/janelas/Janela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { noContratoDaSaida } from '@/folha/rescisao/noContratoDaSaida'
import { AcertoConfirmado } from './AcertoConfirmado'
import { AcertoEmAberto } from './AcertoEmAberto'
import { escolhasDaEntrada } from './apurarAcerto'
import { useRescisaoDaPessoa } from './useRescisaoDaPessoa'

export interface PropsDoAcerto {
  funcionarioId: string
  /** O último dia com que o acerto abre; sem ele, o da ficha, ou hoje. */
  desligamento?: Dia
  /** De quem foi readmitido, a saída do contrato anterior que se quer ver: dele, só se corrige o que foi ao governo. */
  doContratoAnterior?: Dia
  aoFechar: () => void
  /** Confirmar e desfazer mudam o dia na ficha: quem a tem aberta acerta o rascunho dela. */
  aoMudarOUltimoDia?: (dia: Dia) => void
}

function CorpoDoAcerto({
  func,
  desligamento,
  doContratoAnterior,
  aoMudarOUltimoDia,
}: PropsDoAcerto & { func: Funcionario }) {
  const { atual, todas, carregando, erro } = useRescisaoDaPessoa(func)
  // Holds the id being redone, not a flag: once the current termination has another id the
  // comparison fails and the confirmed view returns without a reset.
  const [refazendo, setRefazendo] = useState<string | null>(null)
  const [retificando, setRetificando] = useState(false)
  // Kept here because the form that produces these warnings gives way to the confirmed view that
  // shows them. They stay apart from the eSocial ones, since generating the events clears only
  // those.
  const [porFazer, setPorFazer] = useState<string[]>([])
  const [doEsocial, setDoEsocial] = useState<string[]>([])
  // The order matters: a failed or unfinished read must not fall through to the open form, which
  // would treat the person as having no confirmed termination.
  if (erro) return <Aviso gravidade="impede">Não foi possível ler se este desligamento já foi confirmado.</Aviso>
  if (carregando) return <Esqueleto linhas={8} />
  if (atual && refazendo !== atual.id && !retificando)
    return (
      <AcertoConfirmado
        func={func}
        avisos={[...porFazer, ...doEsocial]}
        soRetifica={!!doContratoAnterior}
        rescisao={atual}
        aoRefazer={() => setRefazendo(atual.id)}
        aoRetificar={() => setRetificando(true)}
        aoGerar={() => setDoEsocial([])}
        aoDesfazer={() => aoMudarOUltimoDia?.(atual.fichaAntes.desligamentoEm ?? '')}
      />
    )
  // Uses `||` so that an empty date also falls through to the next source. It only matters when
  // there is no current termination; otherwise the form starts from the calculation last
  // rectified, or the original one.
  const dia = desligamento || dataDaSaida(func) || hoje()
  return (
    <AcertoEmAberto
      func={func}
      iniciais={atual ? escolhasDaEntrada((atual.origemRetificada ?? atual.origem).calculo) : { desligamento: dia }}
      deNovo={!!atual}
      todasAsRescisoes={todas}
      aoRetificar={retificando ? () => setRetificando(false) : undefined}
      aoConfirmar={(ultimoDia, avisos, doRascunho) => {
        setPorFazer(avisos)
        setDoEsocial(doRascunho)
        aoMudarOUltimoDia?.(ultimoDia)
      }}
    />
  )
}

export function RescisaoModal(props: PropsDoAcerto) {
  const { data: func, carregando } = useDoc('funcionarios', props.funcionarioId)
  const saida = props.doContratoAnterior
  return (
    <Janela
      open
      size="xl"
      title="Acerto de contas"
      subtitulo={func && (saida ? `${func.nome}, saída em ${diaBr(saida)}` : func.nome)}
      aoFechar={props.aoFechar}
    >
      <div className="flex flex-col gap-4 text-sm">
        {func && <CorpoDoAcerto func={saida ? noContratoDaSaida(func, saida) : func} {...props} />}
        {!func &&
          (carregando ? <Esqueleto linhas={8} /> : <Aviso gravidade="impede">Não foi possível ler a ficha.</Aviso>)}
      </div>
    </Janela>
  )
}
