/*
 * Shows a notice about payroll benefit lines that duplicate the separate VT and VR lines, and
 * opens the window that lists them. The component reads the candidate expenses, has them
 * classified against today's date and the closed period, and sums them up. That summary picks the
 * full notice, a discreet paragraph or nothing, while the window receives the same classified
 * lines.
 */
import { onde as filtro } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { useAuth } from '@/sessao/contexto'
import { podeVerValores } from '@/sessao/permissoes/direitos'
import { JanelaDaLimpeza } from './JanelaDaLimpeza'
import { linhasDeBeneficioEmDobro, resumoDaLimpeza } from './limpezaBeneficiosEmDobro'

/**
 * The summary's counts and totals plus the opener, so both notices can take the same spread
 * object.
 */
type PropsDoResumo = ReturnType<typeof resumoDaLimpeza> & { abrir: () => void }

const HaOQueApagar = ({ apagaveis, apagaveisCentavos, travadas, abrir }: PropsDoResumo) => (
  <Aviso
    acoes={
      <Botao variante="escritorio" onClick={abrir}>
        Conferir e limpar
      </Botao>
    }
  >
    <p className="font-semibold">Vale-transporte e vale-refeição lançados em dobro</p>
    Entre 13/09 e 29/09, o lançamento da folha criou em cada posto uma linha “Folha — benefícios” que repetia o VT+VR —
    que já estava nas linhas próprias. <b>{apagaveis}</b> ainda não {apagaveis === 1 ? 'foi paga' : 'foram pagas'} (
    <b>{formatarCentavos(apagaveisCentavos)}</b>) e {apagaveis === 1 ? 'pode ser apagada' : 'podem ser apagadas'}.
    {travadas > 0 &&
      ` ${travadas === 1 ? 'Outra 1 não pode' : `Outras ${travadas} não podem`} sair por aqui (já saiu dinheiro, foi para o banco ou o mês está fechado) — a lista diz o motivo de cada uma.`}
  </Aviso>
)

/**
 * Used when nothing can be deleted: it only explains why and offers the list.
 */
const SoTravadas = ({ travadas, travadasCentavos, abrir }: PropsDoResumo) => (
  <p className="text-sm text-slate-600">
    <b>{travadas}</b> lançamento(s) “Folha — benefícios” em dobro ({formatarCentavos(travadasCentavos)}) não{' '}
    {travadas === 1 ? 'pode ser apagado' : 'podem ser apagados'} por aqui: já saiu dinheiro, foi para o banco ou o mês
    está fechado. O acerto é com o financeiro.{' '}
    <button type="button" className="font-medium text-marca-700 underline" onClick={abrir}>
      Ver quais
    </button>
  </p>
)

interface Props {
  fechadoAte?: string | null
  nomeDoPosto: (id: string) => string | undefined
  onde: string
}

/**
 * The onde prop is split off because it only affects what is shown here; the rest goes to the
 * window untouched.
 */
export function DobroDeBeneficios({ onde, ...daJanela }: Props) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  // Someone without the right to see amounts gets semColecao in place of the expenses collection,
  // so the choice is made inside the argument and the hook still runs on every render, as React
  // requires.
  const { data } = useCollection(
    podeVerValores(role, permissoes, isSuperAdmin) ? 'despesas' : semColecao,
    filtro('origem', '==', ORIGEM_DA_PONTE),
    filtro('categoriaId', '==', CATEGORIAS_DA_PONTE.beneficios),
    // Só as que o lançamento de antes criou: as de hoje são milhares, e nenhuma está em dobro.
    filtro('versaoPonte', 'in', [null, 0]),
  )
  const [aberta, setAberta] = useState(false)
  // Recomputed on each render from the current data, so the notice and an open window always work
  // from the same list.
  const linhas = linhasDeBeneficioEmDobro(data, hoje(), daJanela.fechadoAte)
  const resumo = { ...resumoDaLimpeza(linhas), abrir: () => setAberta(true) }
  // The two notices exclude each other: with 3 deletable and 2 locked lines only the first
  // appears, and it mentions the 2. With 0 and 2 the paragraph appears, except in the payroll
  // preview. The window depends on its own state alone, so it stays open even if the counts drop
  // to zero.
  return (
    <>
      {resumo.apagaveis > 0 && <HaOQueApagar {...resumo} />}
      {!resumo.apagaveis && resumo.travadas > 0 && onde !== 'previa-da-folha' && <SoTravadas {...resumo} />}
      {aberta && <JanelaDaLimpeza linhas={linhas} {...daJanela} aoFechar={() => setAberta(false)} />}
    </>
  )
}
