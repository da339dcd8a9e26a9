/*
 * Shows the month's margins as a tree of clients that open into their postos, with warnings above
 * and a detail panel for the chosen line. The request for the month goes through two calculations,
 * by client and by posto, and arvoreDasMargens joins them into branches. The table takes a flat
 * list, so opening a client only adds its id to abertos, and the next render puts its postos below
 * it.
 */
import { ChevronDown, ChevronRight, Eye } from 'lucide-react'
import { useMemo, useState } from 'react'
import { recorteDaOperacao } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarPercentual } from '@/data/texto/numeros'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { percentualSobre } from '../../percentual'
import { mesCurto } from '../../plano/tela/mesCurto'
import type { DadosDoPlano } from '../../plano/tela/useDadosDoPlano'
import { arvoreDasMargens, type RamoDaMargem } from '../arvoreDasMargens'
import { margemClientes, SEM_CLIENTE } from '../margemClientes'
import { avisosDaMargemDosPostos, margemPostos } from '../margemPostos'
import { noFimDoPeriodo } from '../movimentoDoPeriodo'
import { AlvoDaMargem } from './AlvoDaMargem'
import { DetalheDaMargem } from './DetalheDaMargem'
import { useDadosDaMargem } from './useDadosDaMargem'

const valorOuTraco = (centavos: number) => (centavos ? formatarCentavos(centavos) : '—')

/**
 * The dash is for lines with neither revenue nor cost; a cost alone still shows as a negative
 * margin. The percentage is left out when percentualSobre gives null. Revenue of 10,000 against a
 * cost of 9,500 leaves 500, or 5%.
 */
function MargemDireta({ receitaCentavos, custoDiretoCentavos }: RamoDaMargem) {
  if (!receitaCentavos && !custoDiretoCentavos) return '—'
  const margem = receitaCentavos - custoDiretoCentavos
  const pct = percentualSobre(margem, receitaCentavos)
  return (
    <span className={juntarClasses('font-medium', margem < 0 ? 'text-red-700' : 'text-emerald-700')}>
      {formatarCentavos(margem)}
      {pct !== null && <span className="ml-1.5 text-xs font-normal">{formatarPercentual(pct, 1)}</span>}
    </span>
  )
}

const NomeDoPosto = ({ nome, inativo, receitaNoCliente }: RamoDaMargem) => (
  <span className="block truncate pl-13 font-normal">
    {nome} {inativo && <Selo semPonto>inativo</Selo>}{' '}
    {receitaNoCliente && (
      <span
        className="text-xs text-slate-600"
        title="A fatura deste cliente não diz de qual posto é — a receita ficou no cliente."
      >
        receita no cliente
      </span>
    )}
  </span>
)

export function AbaDasMargens(dados: DadosDoPlano) {
  // Start and end are the same month, so the margins cover just that one.
  const { pedido, leitura } = useDadosDaMargem(dados.mes, dados.mes)
  const clientes = useCollection('clientes')
  const [abertos, setAbertos] = useState<string[]>([])
  const [detalhe, setDetalhe] = useState<RamoDaMargem | null>(null)
  // Depends on pedido by identity: one rebuilt at each render would redo the margins each time.
  const { ramos, avisos } = useMemo(() => {
    const porCliente = margemClientes(pedido)
    const porPosto = margemPostos(pedido)
    // The month's end decides whose each posto was, as it does in the margins; today's record
    // could put it under another client.
    const doMes = noFimDoPeriodo(pedido.postos, pedido.ate)
    const { passa } = recorteDaOperacao(doMes, noFimDoPeriodo(pedido.contratos, pedido.ate), pedido.empresaId)
    const comMovimento = new Set(porPosto.linhas.map(({ postoId }) => postoId))
    // A posto outside the company's cut stays if it has a margin line, so that its amounts are not
    // missing below the client.
    const postos = doMes.filter(({ id }) => passa(id) || comMovimento.has(id))
    const cadastro = mapaPorId(clientes.data)
    return {
      ramos: arvoreDasMargens(porCliente, porPosto, postos, id => cadastro.get(id)?.nome ?? '—'),
      avisos: [...porCliente.avisos, avisosDaMargemDosPostos(porPosto)].filter(Boolean),
    }
  }, [pedido, clientes.data])

  // Builds a new list both ways, since React can skip the render when it is handed the same array.
  const alternar = (id: string) => setAbertos(abertos.includes(id) ? abertos.filter(um => um !== id) : [...abertos, id])

  const nomeDoCliente = ({ id, nome, postos }: RamoDaMargem) => (
    <span className="flex min-w-0 items-center gap-1">
      <BotaoIcone
        title={`Postos de ${nome}`}
        aria-expanded={abertos.includes(id)}
        disabled={!postos.length}
        onClick={() => alternar(id)}
      >
        {abertos.includes(id) ? <ChevronDown aria-hidden size={16} /> : <ChevronRight aria-hidden size={16} />}
      </BotaoIcone>
      <span className="truncate font-medium">{nome}</span>
      <span className="shrink-0 text-xs font-normal text-slate-600">
        {pluralizar(postos.length, 'posto', 'postos')}
      </span>
    </span>
  )

  // The line of costs without a client stands for no client or posto, so it gets no detail button.
  const verDetalhe = (ramo: RamoDaMargem) =>
    ramo.id !== SEM_CLIENTE && (
      <BotaoIcone title={`Ver o detalhe do ${ramo.tipo}`} onClick={() => setDetalhe(ramo)}>
        <Eye aria-hidden size={16} />
      </BotaoIcone>
    )

  const colunas: Coluna<RamoDaMargem>[] = [
    {
      key: 'nome',
      header: 'Cliente e posto',
      cede: { peso: 1, minimoPx: 200 },
      // NomeDoPosto is called as a function and not mounted as a component, so a hook in it would
      // run in the caller, and only on posto rows.
      render: ramo => (ramo.tipo === 'posto' ? NomeDoPosto(ramo) : nomeDoCliente(ramo)),
    },
    { key: 'receita', header: 'Receita', align: 'right', render: ramo => valorOuTraco(ramo.receitaCentavos) },
    { key: 'custo', header: 'Custo direto', align: 'right', render: ramo => valorOuTraco(ramo.custoDiretoCentavos) },
    { key: 'margem', header: 'Margem direta', align: 'right', render: MargemDireta },
    { key: 'acoes', header: 'Detalhe', align: 'right', render: verDetalhe },
  ]

  // The row id carries the type because a client and a posto could share an id. Opening a client
  // row shows or hides its postos, while opening a posto row goes straight to its detail.
  return (
    <AguardarLeitura leitura={estadoDasLeituras(leitura, clientes)} oQue="os lançamentos">
      {avisos.map(aviso => (
        <Aviso key={aviso}>{aviso}</Aviso>
      ))}
      <AlvoDaMargem />
      <DataTable
        columns={colunas}
        data={ramos.flatMap(ramo => [ramo, ...(abertos.includes(ramo.id) ? ramo.postos : [])])}
        getRowId={({ tipo, id }) => `${tipo} ${id}`}
        pageSize={100}
        aoAbrir={ramo => (ramo.tipo === 'posto' ? setDetalhe(ramo) : alternar(ramo.id))}
        emptyMessage={`Nenhuma fatura nem custo em ${mesCurto(dados.mes)}. Escolha outro mês.`}
      />
      {detalhe && <DetalheDaMargem ramo={detalhe} dados={dados} aoFechar={() => setDetalhe(null)} />}
    </AguardarLeitura>
  )
}
