/*
 * Gathers the reads behind one venue's door into the object its screens use. Venue and start date
 * narrow the events, presences and swaps; from them come the open nights, the one on screen with
 * its swaps applied, and the faces to compare. A registration goes through noiteDe, which looks
 * over all open nights and not just the one shown. Once abriu is true it stays true, even while
 * the reads load again.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { candidatosDe } from '@/ponto/bater/atendimento'
import { useOntem } from '@/shell/aparelho/useOntem'
import { AUTORIZADORES } from '../autorizadores'
import { comAsTrocasPorVir } from '../escalar/trocaNaPorta'
import type { Evento } from '../tipos'
import type { TrocaNaPorta } from '../tiposDaNoite'
import { juntarRostosDeFornecedores } from './fornecedoresNaPorta'
import { noiteDaPessoa, noitesDaPorta } from './noitesDaPorta'
import type { AcaoNaPorta } from './tentativas'
import { useFornecedoresDoTotem } from './useFornecedoresDoTotem'
import { useRostosDaPorta } from './useRostosDaPorta'

/** Sem rede, quem entrou no lugar de outro ainda não está na equipe que se leu. */
const comAsTrocas = (evento: Evento, trocas: readonly TrocaNaPorta[]): Evento => {
  const daNoite = trocas.filter(({ eventoId }) => eventoId === evento.id)
  // Handing back the same object when there is no swap keeps the reference stable, so the memos
  // that depend on evento don't run again for nothing.
  if (!daNoite.length) return evento
  return { ...evento, escalados: [...comAsTrocasPorVir(evento, daNoite)] }
}

/** Tudo o que a porta de uma casa sabe, ao vivo ou na cópia do aparelho. */
export function usePorta(localId: string, ehTablet: boolean) {
  const desde = useOntem()
  const agora = useAgora(15_000)
  const daCasa = [onde('localId', '==', localId), onde('data', '>=', desde)]
  const casa = useDoc('eventos_locais', localId)
  const eventos = useCollection('eventos', ...daCasa)
  const presencas = useCollection('eventos_presencas', ...daCasa)
  const trocas = useCollection('eventos_trocas', ...daCasa)
  const pessoas = useCollection('prestadores')
  const base = useRostosDaPorta(localId)
  const { credenciais, totem } = useFornecedoresDoTotem(ehTablet)
  const acessos = useCollection('terceiros_acessos', onde('localId', '==', localId), onde('eventoData', '>=', desde))
  const daCentral = useDoc('eventos_autorizadores_troca', AUTORIZADORES)
  const idsDaCentral = daCentral.data?.pessoas.map(({ funcionarioId }) => funcionarioId) ?? []
  // A hook can't be skipped, so while there are no ids it is pointed at semColecao instead of the
  // biometrics.
  const rostosDaCentral = useCollection(
    idsDaCentral.length ? 'biometria' : semColecao,
    onde('funcionarioId', 'in', idsDaCentral.length ? idsDaCentral : ['']),
  )

  // Which nights are open depends on the time, so agora has to be a dependency along with the
  // events.
  const noites = useMemo(() => noitesDaPorta(eventos.data, agora), [eventos.data, agora])
  const [escolhida, escolher] = useState('')
  // The first night takes over when none was chosen or the chosen one is no longer open. With no
  // open night this is undefined, and so is evento.
  const daVez = noites.find(({ id }) => id === escolhida) ?? noites[0]
  const evento = useMemo(() => daVez && comAsTrocas(daVez, trocas.data), [daVez, trocas.data])
  const prestadores = useMemo(() => mapaPorId(pessoas.data), [pessoas.data])
  const candidatos = useMemo(() => candidatosDe(base.rostos), [base.rostos])
  const listas = useMemo(() => {
    const daEquipe = new Set(evento?.escalados.map(({ prestadorId }) => prestadorId))
    const daNoite = candidatos.filter(({ funcionarioId }) => daEquipe.has(funcionarioId))
    return juntarRostosDeFornecedores({ daNoite, todos: candidatos }, credenciais, daEquipe)
  }, [candidatos, evento, credenciais])

  // À meia-noite as listas se pedem de novo, e quem está na porta não pode perder a tela.
  const leituras = [eventos, presencas, trocas, pessoas]
  const [abriu, abrir] = useState(false)
  // State is set during render, which React allows because the !abriu test lets it happen just
  // once. Credentials, accesses and the central's people are not waited for, so a slow read of
  // those doesn't hold the door closed.
  if (!abriu && !base.carregando && !casa.carregando && leituras.every(({ carregando }) => !carregando)) abrir(true)

  return {
    abriu,
    erro: leituras.find(({ erro }) => erro)?.erro ?? null,
    agora,
    casa: casa.data,
    noites,
    eventos: eventos.data,
    evento,
    escolher,
    presencas: useMemo(() => presencas.data.filter(p => p.eventoId === evento?.id), [presencas.data, evento?.id]),
    /** A noite em que esta pessoa se registra, e quem já passou por ela. */
    noiteDe(acao: AcaoNaPorta, prestadorId: string, daTela: Evento) {
      // noites holds the events as they were read, so the swaps must be applied to each before the
      // choice; daTela goes first, as the caller gave it.
      const abertas = [daTela, ...noites.map(noite => comAsTrocas(noite, trocas.data))]
      const dela = noiteDaPessoa(abertas, presencas.data, acao, prestadorId, agora)
      // The chosen night may differ from the one on screen, so the presences are narrowed again by
      // its own id.
      return { evento: dela, presencas: presencas.data.filter(p => p.eventoId === dela.id) }
    },
    pessoas: pessoas.data,
    prestadores,
    rostos: base.rostos,
    listas,
    totem,
    credenciais,
    acessos: acessos.data,
    barraCnvVencida: base.barraCnvVencida,
    daCentral: { pessoas: daCentral.data?.pessoas ?? [], rostos: rostosDaCentral.data },
  }
}

export type Porta = ReturnType<typeof usePorta>
/** A porta de uma noite aberta. */
export type PortaAberta = Porta & { evento: Evento }
