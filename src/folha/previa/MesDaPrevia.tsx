import { useMemo, useState } from 'react'
import { DobroDeBeneficios } from '@/beneficios/pagar/emDobro/DobroDeBeneficios'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { type Segmento, Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { PainelDoAdiantamento } from '../adiantamento/PainelDoAdiantamento'
import { LoteDaFolha } from '../contas/LoteDaFolha'
import { CorrigirSemReabrir } from '../diferencas/CorrigirSemReabrir'
import { MesesARever } from '../diferencas/MesesARever'
import { pessoasPorEmpresa, resumoDaContaDePessoas } from '../fechamento/folhaDoGrupo'
import { LancamentosDoMes } from '../lancamentos/janelas/LancamentosDoMes'
import { JanelaDaPessoa } from './JanelaDaPessoa'
import { ID_DA_LISTA, ListaDaPrevia, type Recorte, VISOES } from './lista/ListaDaPrevia'
import { type LinhaDaPrevia, linhasDaPrevia } from './lista/linhasDaPrevia'
import { MARCADORES, type MarcadorDaPrevia } from './lista/marcadores'
import { type NomesDaPrevia, SEM_FILTROS, totaisDe } from './lista/recorte'
import { AvisoDoLimiteSemanal } from './paineis/AvisoDoLimiteSemanal'
import { CheckupDoMes } from './paineis/CheckupDoMes'
import { ComparacaoComOMesAnterior } from './paineis/ComparacaoComOMesAnterior'
import { ConferenciaDosPostos } from './paineis/ConferenciaDosPostos'
import { PassosDoMes } from './paineis/PassosDoMes'
import { RiscoRetroativo } from './paineis/RiscoRetroativo'
import { SaidasDoMes } from './paineis/SaidasDoMes'
import type { Previa } from './tipos'

const ABAS = [
  { valor: 'pessoas', rotulo: 'Pessoas' },
  { valor: 'postos', rotulo: 'Postos' },
  { valor: 'lancamentos', rotulo: 'Lançamentos' },
  { valor: 'adiantamento', rotulo: 'Adiantamento' },
  { valor: 'conferencias', rotulo: 'Conferências' },
] as const satisfies Segmento<string>[]

function useNomes({ contexto: { postos }, empresas }: Previa): NomesDaPrevia {
  const { data: clientes } = useCollection('clientes')
  return useMemo(() => {
    const deClientes = mapaPorId(clientes)
    const deEmpresas = mapaPorId(empresas)
    return {
      posto: id => postos.get(id)?.nome,
      cliente: id => deClientes.get(id)?.nome,
      empresa: id => deEmpresas.get(id)?.nome,
    }
  }, [postos, clientes, empresas])
}

interface PropsDosNumeros {
  linhas: readonly LinhaDaPrevia[]
  situacao: string
  aoEscolher: (situacao: string) => void
}

function NumerosDoMes({ linhas, situacao, aoEscolher }: PropsDosNumeros) {
  const { pessoas, liquido, custo } = totaisDe(linhas)
  const daSituacao = (id: MarcadorDaPrevia) => ({
    rotulo: MARCADORES.find(marcador => marcador.id === id)!.nome,
    valor: linhas.filter(({ marcadores }) => marcadores.includes(id)).length,
    ativo: situacao === id,
    aoClicar: () => aoEscolher(situacao === id ? '' : id),
  })
  return (
    <Indicadores
      itens={[
        {
          rotulo: 'Líquido a pagar',
          valor: formatarCentavos(liquido),
          apoio: pluralizar(pessoas, 'pessoa', 'pessoas'),
        },
        { rotulo: 'Custo da empresa', valor: formatarCentavos(custo), apoio: 'com encargos e vales' },
        ...(['com-alerta', 'com-faltas', 'hora-extra', 'mes-parcial'] as const).map(daSituacao),
      ]}
    />
  )
}

export function MesDaPrevia({ previa }: { previa: Previa }) {
  const { contexto, hoje, pessoas } = previa
  const nomes = useNomes(previa)
  const { linhas, foraDoFechamento } = useMemo(() => linhasDaPrevia(previa), [previa])
  const lotacoes = useMemo(
    () => pessoas.flatMap(({ func }) => contexto.escalas.get(func.id) ?? []),
    [pessoas, contexto.escalas],
  )
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  const [visao, setVisao] = useVistaDaTela('visao', VISOES)
  const recorte = useMemo(() => ({ ...filtros, visao }), [filtros, visao])
  const [abertaId, setAbertaId] = useState<string | null>(null)
  const aberta = linhas.find(({ func }) => func.id === abertaId)
  const porEmpresa = resumoDaContaDePessoas(linhas.length, pessoasPorEmpresa(linhas, previa.empresas))

  function recortar({ visao: nova, ...mudanca }: Partial<Recorte>) {
    if (nova) setVisao(nova)
    filtrar(mudanca)
  }
  function verNaLista(mudanca: Partial<Recorte>) {
    recortar({ ...mudanca, visao: 'lista' })
    setAba('pessoas')
    requestAnimationFrame(() => document.getElementById(ID_DA_LISTA)?.scrollIntoView({ behavior: 'smooth' }))
  }

  return (
    <>
      <AntesDaLista titulo="Números, conferência e fechamento">
        <NumerosDoMes linhas={linhas} situacao={recorte.situacao} aoEscolher={situacao => verNaLista({ situacao })} />
        {porEmpresa && <p className="text-xs text-slate-600">{porEmpresa}</p>}
        {foraDoFechamento.length > 0 && (
          <Aviso>
            Fora do que foi fechado, e sem pagamento neste mês:{' '}
            {foraDoFechamento.map(({ func }) => func.nome).join(', ')}. Para incluir, reabra a competência.
          </Aviso>
        )}
        <div className="grid gap-2">
          <PassosDoMes previa={previa} linhas={linhas} />
          <CheckupDoMes previa={previa} />
        </div>
        <MesesARever previa={previa} />
        <CorrigirSemReabrir previa={previa} />
        <LoteDaFolha previa={previa} />
        <DobroDeBeneficios onde="previa-da-folha" fechadoAte={contexto.config.fechadoAte} nomeDoPosto={nomes.posto} />
      </AntesDaLista>
      <Segmentos rotulo="O que ver do mês" valor={aba} opcoes={ABAS} onChange={setAba} />
      {aba === 'pessoas' && (
        <ListaDaPrevia
          linhas={linhas}
          nomes={nomes}
          recorte={recorte}
          recortar={recortar}
          aoAbrir={({ func }) => setAbertaId(func.id)}
        />
      )}
      {aba === 'postos' && (
        <ConferenciaDosPostos
          previa={previa}
          nomes={nomes}
          postoFiltrado={recorte.postoId}
          aoFiltrar={postoId => (postoId ? verNaLista({ postoId }) : recortar({ postoId }))}
        />
      )}
      {aba === 'lancamentos' && <LancamentosDoMes previa={previa} />}
      {aba === 'adiantamento' && <PainelDoAdiantamento previa={previa} />}
      {aba === 'conferencias' && (
        <>
          <AvisoDoLimiteSemanal lotacoes={lotacoes} hoje={hoje} />
          <ComparacaoComOMesAnterior comparacao={previa.checkup.comparacao} />
          <SaidasDoMes previa={previa} />
          <RiscoRetroativo previa={previa} />
        </>
      )}
      {aberta && <JanelaDaPessoa previa={previa} linha={aberta} aoFechar={() => setAbertaId(null)} />}
    </>
  )
}
