import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { useAgora } from '@/data/calendario/useAgora'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { BotaoDoRelatorio } from '@/rondas/baseamento/BotaoDoRelatorio'
import { ehPontoBase, execucaoVencida } from '@/rondas/programar/rondaProgramacao'
import { mensagemDaRecusa, mensagemDeErro } from '@/sessao/erros/frases'
import { EscolhaOCliente } from '../EscolhaOCliente'
import { useQualCliente } from '../useQualCliente'
import { HistoricoDasRondas } from './HistoricoDasRondas'
import { OperacaoNosPostos } from './OperacaoNosPostos'
import { PontoBase } from './PontoBase'
import { RondaEmCurso } from './RondaEmCurso'

const buscarOperacaoDoCliente =
  noServidor<typeof import('../servidor/portalOperacaoCliente.funcao')>('portalOperacaoCliente')

/** O que a operação fez nos postos de um cliente: rondas, pontos base, visitas e checklists. */
export function PortalRondasPage() {
  const { clienteId, pedido, filtros } = useQualCliente()
  const [{ posto }, mudar] = useFiltrosDaTela({ posto: '' })
  const [periodo, mudarPeriodo] = usePeriodoRapido(7)
  const { data: postos } = useCollection('postos', onde('clienteId', '==', clienteId))
  return (
    <Pagina>
      <TituloDaPagina acoes={clienteId && <BotaoDoRelatorio deQuem={{ clienteId, postoId: posto, periodo }} />} />
      <FiltrosDaLista
        filtros={[
          ...filtros,
          { rotulo: 'Posto', valor: posto, opcoes: postos, onChange: escolhido => mudar({ posto: escolhido }) },
        ]}
      />
      {clienteId ? (
        <>
          <PeriodoRapido valor={periodo} onChange={mudarPeriodo} />
          <Operacao key={clienteId} clienteId={clienteId} pedido={pedido} postoId={posto} periodo={periodo} />
        </>
      ) : (
        <EscolhaOCliente />
      )}
    </Pagina>
  )
}

interface Props {
  clienteId: string
  pedido: { clienteId?: string }
  postoId: string
  periodo: { de: string; ate: string }
}

function Operacao({ clienteId, pedido, postoId, periodo }: Props) {
  const agora = useAgora()
  const doCliente = onde('clienteId', '==', clienteId)
  const rondas = useCollection('rondas', doCliente)
  const feitas = useCollection(
    'rondas_sem_trilha',
    doCliente,
    onde('data', '>=', periodo.de),
    onde('data', '<=', periodo.ate),
  )
  const abertas = useCollection('rondas_sem_trilha', doCliente, onde('status', '==', 'em_andamento'))
  const chave = periodoValido(periodo) ? JSON.stringify([periodo, postoId]) : null
  const operacao = useLeitura(chave, () =>
    buscarOperacaoDoCliente({
      ...pedido,
      inicio: periodo.de,
      fim: periodo.ate,
      ...(postoId && { postos: [postoId] }),
    }),
  )

  const noPosto = (dela: { postoId: string | null }) => !postoId || dela.postoId === postoId
  const porId = mapaPorId(rondas.data)
  const bases = rondas.data.filter(ronda => ehPontoBase(ronda) && ronda.status !== 'Inativo' && noPosto(ronda))
  const emCurso = abertas.data.filter(noPosto).flatMap(volta => {
    const ronda = porId.get(volta.rondaId)
    return ronda && !ehPontoBase(ronda) && !execucaoVencida(ronda, volta, agora) ? { volta, ronda } : []
  })
  const erro = [rondas, feitas, abertas].find(({ error }) => error)?.error
  const falha = operacao.atual?.erro
  return (
    <>
      {erro && <Aviso gravidade="impede">{mensagemDeErro(erro, 'ler as rondas')}</Aviso>}
      {emCurso.map(({ volta, ronda }) => (
        <RondaEmCurso key={volta.id} volta={volta} ronda={ronda} agora={agora} />
      ))}
      {bases.map(ronda => (
        <PontoBase key={ronda.id} ronda={ronda} clienteId={clienteId} periodo={periodo} agora={agora} />
      ))}
      {rondas.loading || feitas.loading ? (
        <Esqueleto linhas={5} altura="h-16" />
      ) : (
        !erro && (
          <HistoricoDasRondas
            voltas={feitas.data.filter(noPosto).toSorted((a, b) => (a.iniciadaEm < b.iniciadaEm ? 1 : -1))}
            rondas={porId}
            agora={agora}
          />
        )
      )}
      {falha && <Aviso gravidade="impede">{mensagemDaRecusa(falha, 'ler as visitas e os checklists')}</Aviso>}
      {operacao.atual?.valor && <OperacaoNosPostos operacao={operacao.atual.valor} />}
    </>
  )
}
