/*
 * Reads once what the cards of a panel share, then narrows it to the company in force around them.
 * The provider keeps the raw readings in one context; the cut takes them from there, filters them
 * and publishes the result that usePainel returns. Cuts can be nested: an inner one starts again
 * from the raw readings, under the nearest company context, without opening the shared readings
 * again.
 */
import { createContext, type ReactNode, useContext, useMemo } from 'react'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { empresaDaOperacao, passaNaEmpresa, type RegistroDaOperacao } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useConhecedorDosPostos } from '@/data/empresa/useConhecedorDosPostos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import type { EstiloDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import { ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { presencaAoVivo } from '@/ponto/conferir/presenca/presencaAoVivo'
import { useLeiturasDaPresenca } from '@/ponto/conferir/presenca/usePresencaAoVivo'
import { useEmpresa } from '@/sessao/empresa'
import { linhasQueCabem } from './linhasQueCabem'
import { RegistrosDoMes } from './registrosDoMes'
import { useAlturaDaJanela } from './useAlturaDaJanela'
import { type ContextoDoCartao, ContextoDoPainel, type ModoDoPainel } from './usePainel'

interface Props {
  modo: ModoDoPainel
  emMontagem?: boolean
  estilo: EstiloDoGrafico
  children: ReactNode
}

function useChao({ modo, emMontagem = false, estilo }: Omit<Props, 'children'>) {
  const { pedido, quadro, hoje, agora, falhaDoQuadro, falha } = useLeiturasDaPresenca()
  const contratos = useCollection('contratos')
  const linhasNoBloco = linhasQueCabem(useAlturaDaJanela(), modo)
  const dosContratos = estadoDasLeituras(contratos)
  const erro = falhaDoQuadro ?? dosContratos.erro ?? falha ?? null
  // An empty list of contracts counts as read; only an error or a pending reading holds it back.
  const temContratos = !dosContratos.erro && !dosContratos.carregando
  const ocorrencias = pedido?.ocorrencias
  // Stays undefined until the occurrences arrive, which differs from an empty list: that one means
  // nobody is absent today.
  const ocorrenciasDeHoje = useMemo(
    () => ocorrencias && [...ocorrencias.values()].flatMap(dela => ausenciasPorDia(dela).get(hoje) ?? []),
    [ocorrencias, hoje],
  )
  // The register is withheld until the contracts are there too, so cards never get posts without
  // them. It may still come before the presence, with carregando true in the meantime; an error
  // ends the loading. Building leitura inside the memo keeps its identity stable between renders.
  return useMemo(
    () => ({
      modo,
      emMontagem,
      estilo,
      hoje,
      agora,
      linhasNoBloco,
      pedido,
      ocorrenciasDeHoje,
      quadro: quadro && temContratos ? { ...quadro, contratos: contratos.data } : null,
      leitura: { erro, carregando: !erro && !(pedido && temContratos) },
    }),
    [
      modo,
      emMontagem,
      estilo,
      hoje,
      agora,
      linhasNoBloco,
      pedido,
      ocorrenciasDeHoje,
      quadro,
      temContratos,
      contratos.data,
      erro,
    ],
  )
}

const ContextoDoChao = createContext<ReturnType<typeof useChao> | null>(null)

/** O que os cartões leem em comum, lido uma vez por painel. */
export function ChaoDoPainelProvider({ children, ...aparencia }: Props) {
  // RegistrosDoMes must sit inside a cut, because it takes the current day from usePainel.
  return (
    <ContextoDoChao value={useChao(aparencia)}>
      <RecorteDoPainel>
        <RegistrosDoMes>{children}</RegistrosDoMes>
      </RecorteDoPainel>
    </ContextoDoChao>
  )
}

/**
 * Each field is written out as null, so that one check in a card, such as postos, settles the type
 * of the others that come with it.
 */
const SEM_QUADRO = {
  funcionarios: null,
  apuraveis: null,
  escalas: null,
  postos: null,
  clientes: null,
  contratos: null,
  postoNaEmpresa: null,
}
/**
 * A single shared array: a literal in the component would be a new reference at each render while
 * the register is missing.
 */
const SEM_CONTRATOS: readonly Contrato[] = []
const SEM_PRESENCA = { aoVivo: null, ocorrenciasDeHoje: null, batidas: null }

/**
 * O que não é de empresa nenhuma passa em todas, como nas listas: onde só há uma empresa, ela está sempre escolhida, e o posto que ainda
 * não tem contrato sumiria do painel. O do contrato que a pessoa não recebe é de outra, e também o que só diz um cliente de que ela não
 * recebe nenhum, nem tem um posto desses.
 */
function testeDaOperacao(
  { postos, contratos }: Pick<NonNullable<NonNullable<ReturnType<typeof useChao>>['quadro']>, 'postos' | 'contratos'>,
  empresaId: string,
  conhece: ReturnType<typeof useConhecedorDosPostos>,
): (registro: RegistroDaOperacao) => boolean {
  const postosPorId = mapaPorId(postos)
  const contratoDoCliente = new Map(contratos.map(({ id, clienteId }) => [clienteId, id]))
  const comPostoSemContrato = new Set(postos.flatMap(posto => (posto.contratoId ? [] : posto.clienteId)))
  // A known post decides by itself and the client is then ignored: without a contract it belongs
  // to nobody, so it is not another company's. The client counts only when the post is absent or
  // not found, and a record with neither passes.
  const eDeOutra = (posto: Posto | undefined, clienteId: string | null | undefined) => {
    if (posto) return !!posto.contratoId && !conhece(posto)
    return (
      !!clienteId && !comPostoSemContrato.has(clienteId) && !conhece({ contratoId: contratoDoCliente.get(clienteId) })
    )
  }
  // A mesma operação pode aparecer em milhares de registros, e achar a empresa dela percorre os contratos.
  const empresas = new Map<string, string>()
  // Rights are tested before the choice of company, so another company's record is refused even
  // when no company is chosen. The date is part of the key because the company is looked up for
  // that date. The cache lives as long as this function, which is rebuilt when the register, the
  // company or the rights test changes.
  return ({ postoId, clienteId, data = '' }) => {
    if (eDeOutra(postosPorId.get(postoId ?? ''), clienteId)) return false
    if (!empresaId) return true
    const chave = `${postoId ?? ''}/${clienteId ?? ''}/${data}`
    const empresa = empresas.get(chave) ?? empresaDaOperacao({ postoId, clienteId, data }, postosPorId, contratos)
    empresas.set(chave, empresa)
    return passaNaEmpresa(empresa, empresaId)
  }
}

/** O que há dentro só vê a empresa escolhida em volta: a do cabeçalho, ou a que prende um cartão. */
export function RecorteDoPainel({ children }: { children: ReactNode }) {
  const chao = useContext(ContextoDoChao)
  if (!chao) throw new Error('RecorteDoPainel fora do ChaoDoPainelProvider')
  const { pertenceEmpresa, empresaSelecionada } = useEmpresa()
  const { pedido, quadro } = chao
  // The month of the business day: "2026-03-14" gives "2026-03".
  const mes = chao.hoje.slice(0, 7)
  const conhece = useConhecedorDosPostos(quadro?.contratos ?? SEM_CONTRATOS)
  // Only the two lists of people are cut, the first by the company on the record, the second by
  // the one that applies in this month. Posts, schedules, clients and contracts stay whole, so a
  // card showing operations has to pass them through postoNaEmpresa.
  const doQuadro = useMemo(
    () =>
      quadro && {
        ...quadro,
        funcionarios: quadro.funcionarios.filter(({ empresaId }) => pertenceEmpresa(empresaId)),
        apuraveis: quadro.apuraveis.filter(ficha => pertenceEmpresa(empresaNoMes(ficha, mes))),
        postoNaEmpresa: testeDaOperacao(quadro, empresaSelecionada, conhece),
      },
    [quadro, mes, pertenceEmpresa, empresaSelecionada, conhece],
  )
  // Uses the same two tests as the lists, so the presence counts follow the same cut.
  const aoVivo = useMemo(
    () => pedido && presencaAoVivo({ ...pedido, pertenceEmpresa, postoNaEmpresa: doQuadro?.postoNaEmpresa }),
    [pedido, pertenceEmpresa, doQuadro],
  )
  const contexto = useMemo<ContextoDoCartao>(() => {
    const { modo, emMontagem, estilo, hoje, agora, linhasNoBloco, leitura, ocorrenciasDeHoje } = chao
    const sempre = {
      modo,
      emMontagem,
      estilo,
      hoje,
      agora,
      linhasNoBloco,
      leitura,
      pertenceEmpresa,
      empresaDoRecorte: empresaSelecionada,
    }
    // Without the register even a presence already read is held back, since the context type has
    // no such combination.
    if (!doQuadro) return { ...sempre, ...SEM_QUADRO, ...SEM_PRESENCA }
    // The three presence fields come together or not at all. An empty list of absences is truthy,
    // so a day without any still counts as read.
    return aoVivo && ocorrenciasDeHoje && pedido
      ? { ...sempre, ...doQuadro, aoVivo, ocorrenciasDeHoje, batidas: pedido.pontos }
      : { ...sempre, ...doQuadro, ...SEM_PRESENCA }
  }, [chao, pedido, doQuadro, aoVivo, pertenceEmpresa, empresaSelecionada])
  return <ContextoDoPainel value={contexto}>{children}</ContextoDoPainel>
}
