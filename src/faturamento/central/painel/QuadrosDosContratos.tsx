/*
 * Shows the recurring revenue of the chosen month and the portfolio still to be billed under
 * contract. The contracts are first cut at their terminations, and both calculations start from
 * that same cut list. One is measured at the chosen month and the other at today, so changing the
 * month moves only the first block. Until the terminations are read, a single block stands in for
 * both.
 */
import { useMemo } from 'react'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Valores } from '@/data/ui/pagina/Valores'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { contratosAteOEncerramento } from '../../contratos/contratoSituacao'
import type { PropsDaAba } from '../useCentral'
import { Quadro } from './Quadro'
import { carteiraContratada, DIAS_DO_HORIZONTE, movimentoDaReceitaRecorrente, TETO_DE_MESES } from './receitaContratada'

/**
 * Limits only the list of names; the count and the monthly amount of the expiring contracts are
 * shown in full above it.
 */
const CONTRATOS_A_VISTA = 5

export function QuadrosDosContratos({ central: { contratos, contratosPorId, competencia, hoje, nomes } }: PropsDaAba) {
  const { data: encerramentos, carregando, erro } = useCollection('contratos_encerramentos')
  // Runs before the early return below because hooks must be called in the same order on each
  // render. Results computed while the terminations are still loading are therefore discarded, and
  // the memo recalculates when they arrive.
  const [movimento, carteira] = useMemo(() => {
    const cortados = contratosAteOEncerramento(contratos, encerramentos)
    return [movimentoDaReceitaRecorrente(cortados, competencia), carteiraContratada(cortados, hoje)] as const
  }, [contratos, encerramentos, competencia, hoje])
  // Both of these carry positive cents for display; the sign of the ended contracts is applied in
  // the row itself, by subtracting from zero, since a plain minus would turn 0 into -0.
  const { novos, encerrados } = movimento
  const { semFim, vencendo, alemDoHorizonte } = carteira
  // Sem os encerramentos, o contrato encerrado contaria como receita.
  if (carregando || erro)
    return (
      <Quadro titulo="Receita recorrente">
        {erro ? mensagemDeErro(erro, 'ler os encerramentos dos contratos') : <Esqueleto />}
      </Quadro>
    )
  return (
    <>
      <Quadro titulo="Receita recorrente" apoio={`O valor mensal dos contratos em vigor em ${mesBr(competencia)}.`}>
        <Valores
          linhas={[
            [
              pluralizar(movimento.ativos, 'contrato', 'contratos'),
              formatarCentavos(movimento.recorrenteCentavos),
              true,
            ],
            [`Novos (${novos.quantidade})`, comSinal(novos.centavos)],
            [`Encerrados (${encerrados.quantidade})`, comSinal(0 - encerrados.centavos)],
            ['Reajustes', comSinal(movimento.reajusteCentavos)],
            ['Variação sobre o mês anterior', comSinal(movimento.variacaoCentavos), true],
          ]}
        />
      </Quadro>
      <Quadro
        titulo="Carteira contratada"
        apoio={`O que falta faturar até o fim de cada vigência${alemDoHorizonte ? ` (em ${alemDoHorizonte}, só os próximos ${TETO_DE_MESES} meses)` : ''}.`}
      >
        <Valores
          linhas={[
            [`Com prazo (${carteira.comFim})`, formatarCentavos(carteira.contratadaCentavos), true],
            [`Sem prazo final (${semFim.quantidade})`, `${formatarCentavos(semFim.mensalCentavos)}/mês`],
            [
              `Vencem em ${DIAS_DO_HORIZONTE} dias (${vencendo.quantidade})`,
              `${formatarCentavos(vencendo.mensalCentavos)}/mês`,
            ],
          ]}
        />
        <ul className="flex flex-col gap-1 text-sm empty:hidden">
          {vencendo.contratos.slice(0, CONTRATOS_A_VISTA).map(({ id, fim }) => (
            <li key={id}>
              <LinkDeRota to={`/app/contratos?contrato=${id}`}>{nomes.contrato(id)}</LinkDeRota>{' '}
              {nomes.cliente(contratosPorId.get(id)?.clienteId)}, até {diaBr(fim)}
            </li>
          ))}
        </ul>
      </Quadro>
    </>
  )
}
