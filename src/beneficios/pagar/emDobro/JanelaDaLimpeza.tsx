/*
 * Shows a dialog listing benefit expenses that repeat VT and VR already posted, and lets the user
 * delete those whose verdict allows it. The rows arrive as props with their verdicts, while
 * useProvasDoDobro fetches evidence for the same rows, so the table can be drawn before that
 * evidence is there. Ticking fills a list of ids; deleting asks for confirmation, hands the chosen
 * rows to apagarAsEmDobro and shows whatever it gives back as kept, each with its reason. The
 * evidence only informs: whether a row can be ticked depends on its verdict.
 */
import { Lock } from 'lucide-react'
import { useState } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { rotulosDaSituacaoDaConta, TONS_DA_SITUACAO_DA_CONTA } from '../veredictoDaConta'
import { apagarAsEmDobro, perguntaDaLimpeza } from './apagarAsEmDobro'
import type { LinhaEmDobro, ProvaDoDobro } from './limpezaBeneficiosEmDobro'
import { useProvasDoDobro } from './useProvasDoDobro'

/**
 * Label and tone for each outcome of provaDoDobro. The Record type makes a new outcome fail to
 * compile until it has an entry here.
 */
const PROVAS: Record<ProvaDoDobro['prova'], [string, Tom]> = {
  folha: ['✓ Igual à folha fechada', 'ok'],
  lancamentos: ['✓ Igual ao VT+VR lançado', 'ok'],
  'sem-dado': ['Sem com que comparar', 'neutro'],
  'nao-bate': ['Não bate: confira', 'atencao'],
}

const Apoio = ({ children }: { children: string }) => (
  <span className="block text-xs font-normal whitespace-normal text-slate-600">{children}</span>
)

function Referencia({ prova }: { prova?: ProvaDoDobro }) {
  // The payroll figure goes before the posted one. Only null and undefined are skipped, so a
  // payroll total of 0 is printed as an amount, while a proof with neither figure, or no proof
  // yet, gives a dash. With folhaCentavos null and lancadoCentavos 25000, the cell shows the 25000
  // cents and the note below it.
  const centavos = prova?.folhaCentavos ?? prova?.lancadoCentavos
  if (centavos == null) return '—'
  return (
    <>
      {formatarCentavos(centavos)}
      {prova?.folhaCentavos === null && <Apoio>lançado no Contas a Pagar</Apoio>}
    </>
  )
}

interface Props {
  linhas: readonly LinhaEmDobro[]
  fechadoAte?: string | null
  /**
   * May give undefined for an id it does not know; the row then falls back to a substitute name.
   */
  nomeDoPosto: (id: string) => string | undefined
  aoFechar: () => void
}

export function JanelaDaLimpeza({ linhas, fechadoAte, nomeDoPosto, aoFechar }: Props) {
  const notify = useToast()
  const { profile } = useAuth()
  const { provas, erro } = useProvasDoDobro(linhas)
  const [ids, setIds] = useState<string[]>([])
  const [apagando, setApagando] = useState(false)
  // The rows the last run could not delete, with reasons. Emptied when a new run starts, so old
  // refusals don't mix with new ones.
  const [ficaram, setFicaram] = useState<Awaited<ReturnType<typeof apagarAsEmDobro>>>([])
  // Worked out from linhas on each render, so an id whose row has left the list is no longer
  // counted or sent for deletion.
  const escolhidas = linhas.filter(({ id }) => ids.includes(id))
  const posto = ({ postoId }: LinhaEmDobro) => nomeDoPosto(postoId) ?? seNaoVeio('postos', 'Posto removido')
  const rotulo = (linha: LinhaEmDobro) => `${posto(linha)} (${mesBr(linha.competencia)})`

  async function apagar() {
    // The function keeps the escolhidas of the render it was clicked in, across every await. The
    // question, the deletion and the final count therefore speak of the same rows even if linhas
    // changes meanwhile. Declining leaves the ticks as they were.
    if (!(await pedirConfirmacao(perguntaDaLimpeza(escolhidas)))) return
    setApagando(true)
    setFicaram([])
    const resto = await apagarAsEmDobro(escolhidas, profile?.nome || profile?.email || 'Financeiro', fechadoAte)
    // Refused rows lose their tick too, so trying them again takes a new choice.
    setIds([])
    setFicaram(resto)
    setApagando(false)
    // With 2 chosen and 1 returned in resto, this is 1 and the notice is the error one, "Apaguei 1
    // de 2".
    const apagadas = escolhidas.length - resto.length
    if (!resto.length) return notify(`${apagadas} lançamento(s) em dobro apagado(s).`)
    notify(
      `Apaguei ${apagadas} de ${escolhidas.length}. ${resto.length} ficou(aram) — o motivo está na lista.`,
      'error',
    )
  }

  // A row whose verdict forbids deletion gets a padlock instead of a checkbox, so it can't enter
  // ids from here; the button that marks several rows filters by the same podeApagar.
  const escolha = (linha: LinhaEmDobro) =>
    linha.veredicto.podeApagar ? (
      <CaixaDaLinha
        rotulo={`Selecionar ${rotulo(linha)}`}
        disabled={apagando}
        checked={ids.includes(linha.id)}
        aoMudar={marcada => setIds(marcada ? [...ids, linha.id] : ids.filter(id => id !== linha.id))}
      />
    ) : (
      <Lock role="img" aria-label="Não pode ser apagada" size={14} className="text-slate-500" />
    )

  const colunas: Coluna<LinhaEmDobro>[] = [
    { key: 'escolha', header: 'Apagar', render: escolha },
    { key: 'mes', header: 'Mês', render: ({ competencia }) => mesBr(competencia) },
    {
      key: 'posto',
      header: 'Posto',
      render: linha => (
        <>
          {posto(linha)}
          {linha.veredicto.motivo && <Apoio>{linha.veredicto.motivo}</Apoio>}
        </>
      ),
    },
    { key: 'valor', header: 'Valor', align: 'right', render: ({ valorCentavos }) => formatarCentavos(valorCentavos) },
    {
      key: 'vales',
      header: 'VT+VR do posto',
      align: 'right',
      render: ({ id }) => <Referencia prova={provas?.get(id)} />,
    },
    {
      key: 'prova',
      header: 'Prova',
      // A dash means the evidence has not been loaded; a finished comparison with nothing to
      // compare against has its own label, 'sem-dado'.
      render({ id }) {
        const prova = provas?.get(id)?.prova
        return prova ? (
          <Selo discreto semPonto tom={PROVAS[prova][1]}>
            {PROVAS[prova][0]}
          </Selo>
        ) : (
          '—'
        )
      },
    },
    {
      key: 'situacao',
      header: 'Situação',
      render: ({ veredicto: { situacao } }) => (
        <Selo tom={TONS_DA_SITUACAO_DA_CONTA[situacao]}>{rotulosDaSituacaoDaConta[situacao]}</Selo>
      ),
    },
  ]

  return (
    <Janela
      open
      size="xl"
      title="Lançamentos de benefícios em dobro"
      salvando={apagando}
      aoFechar={aoFechar}
      footer={
        <>
          <Botao
            variante="secundario"
            disabled={apagando}
            onClick={() => setIds(linhas.flatMap(({ id, veredicto }) => (veredicto.podeApagar ? id : [])))}
          >
            Marcar os que podem sair
          </Botao>
          <Botao variante="perigo" disabled={apagando || !escolhidas.length} onClick={() => void apagar()}>
            {apagando ? 'Apagando…' : `Apagar os marcados (${escolhidas.length})`}
          </Botao>
        </>
      }
    >
      <div className="flex flex-col gap-3">
        {erro && <Aviso>{mensagemDeErro(erro, 'comparar com a folha fechada')}</Aviso>}
        {ficaram.map(({ linha, motivo }) => (
          <Aviso key={linha.id} gravidade="impede">
            {rotulo(linha)}: {motivo}
          </Aviso>
        ))}
        <DataTable
          columns={colunas}
          data={linhas}
          getRowId={({ id }) => id}
          classeDaLinha={({ veredicto }) => !veredicto.podeApagar && 'bg-slate-50'}
          emptyMessage="Não sobrou nenhum lançamento em dobro."
        />
      </div>
    </Janela>
  )
}
