import { onde } from '@nuvem/cliente/banco'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { useMemo } from 'react'
import { comprimirFoto } from '@/data/aparelho/fotos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem, deleteItem, updateItem } from '@/data/gravacao/itens'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { temServidor } from '@/data/offline/useTemServidor'
import { useAuth } from '@/sessao/contexto'
import { chegouDepoisDe } from '../quandoChegou'
import type { Evento } from '../tipos'
import type { FotoDoRelatorio, PresencaNoRelatorio } from '../tiposDaNoite'
import { presencasNoRelatorio } from './presencasNoRelatorio'
import { conferirRelatorio, fechadoDesde, relatorioFechado } from './relatorio'
import { useEscritaDoRelatorio } from './useEscritaDoRelatorio'

const ESPERA_DO_SERVIDOR_MS = 8_000

/**
 * O relatório de uma noite, que se grava sozinho: quem o preenche está de pé, no celular, e pode guardar o aparelho a
 * qualquer momento. Sem sinal, o que se escreveu e fotografou espera no aparelho.
 */
export function useRelatorioDaNoite(evento: Evento) {
  const { ator } = useAuth()
  const eventoId = evento.id
  const deste = onde('eventoId', '==', eventoId)
  const { data: guardado, carregando, erro } = useDoc('eventos_fechamentos', eventoId)
  const { data: todasAsFotos, ...dasFotos } = useCollection('eventos_fechamento_fotos', deste)
  const { data: noLivro, ...dasOcorrencias } = useCollection('eventos_ocorrencias', deste)
  const { data: registradas, ...dasPresencas } = useCollection('eventos_presencas', deste)
  const { f, gravando, mudar, gravarAgora, acompanhar, emCurso } = useEscritaDoRelatorio(evento, guardado)
  const fotos = useMemo(
    () => todasAsFotos.filter(({ escondida }) => !escondida).sort((a, b) => a.em.localeCompare(b.em)),
    [todasAsFotos],
  )
  const desde = fechadoDesde(f)
  const [presencas, chegaramDepois] = useMemo(() => {
    const depois = registradas.filter(p => chegouDepoisDe(p, desde))
    return [registradas.filter(p => !depois.includes(p)), depois].map(lista => presencasNoRelatorio(evento, lista))
  }, [evento, registradas, desde]) as [PresencaNoRelatorio[], PresencaNoRelatorio[]]
  // A casa lê as da versão fechada: quem a abre aqui vê o mesmo.
  const ocorrencias = useMemo(() => noLivro.filter(o => !chegouDepoisDe(o, desde)), [noLivro, desde])

  /**
   * Antes de o servidor fechar ou entregar: ele confere o que está guardado lá, e uma foto ou ocorrência que suba depois
   * ficaria fora da versão.
   */
  async function esperarGravar(): Promise<void> {
    gravarAgora()
    const chegou =
      temServidor() &&
      (await gravarComPendencia(Promise.all(emCurso()), ESPERA_DO_SERVIDOR_MS)).sincronizado &&
      (await nuvemAtual().esvaziarFila(ESPERA_DO_SERVIDOR_MS))
    if (!chegou) throw new Error('O que você escreveu ainda não chegou ao servidor. Tente com sinal.')
  }

  async function guardarFoto(arquivo: File, secao: FotoDoRelatorio['secao'], refId: string | null = null) {
    const foto: Omit<FotoDoRelatorio, 'id'> = {
      eventoId,
      localId: evento.localId,
      clienteId: evento.clienteId,
      secao,
      refId,
      dataUrl: await comprimirFoto(arquivo),
      legenda: null,
      em: agoraEmISO(),
      porNome: ator?.nome ?? '',
    }
    await gravarComPendencia(acompanhar(addItem('eventos_fechamento_fotos', foto)), undefined, 'Foto do relatório')
  }

  async function removerFoto({ id }: FotoDoRelatorio) {
    if (f.fotoCapaId === id) mudar({ fotoCapaId: undefined })
    const gravacao = f.fechadoEm
      ? updateItem('eventos_fechamento_fotos', id, { escondida: true })
      : deleteItem('eventos_fechamento_fotos', id)
    await gravarComPendencia(acompanhar(gravacao))
  }

  return {
    f,
    fotos,
    ocorrencias,
    ocorrenciasDepois: noLivro.length - ocorrencias.length,
    presencas,
    chegaramDepois,
    conferencia: useMemo(
      () => conferirRelatorio({ f, presencas, ocorrencias, fotos }),
      [f, presencas, ocorrencias, fotos],
    ),
    travado: relatorioFechado(f) && f.status !== 'corrigindo',
    gravando,
    carregando: carregando || dasPresencas.carregando,
    /** Sem as presenças ou as ocorrências, o papel sairia sem elas, e a casa o receberia assim. */
    erro: estadoDasLeituras({ carregando, erro }, dasPresencas, dasOcorrencias, dasFotos).erro,
    /** Num sinal fraco as fotos demoram: preenche-se sem elas, e o papel espera. */
    faltaLer: dasFotos.carregando || dasOcorrencias.carregando,
    lendoOcorrencias: dasOcorrencias.carregando,
    mudar,
    esperarGravar,
    guardarFoto,
    removerFoto,
  }
}

export type RelatorioNaTela = ReturnType<typeof useRelatorioDaNoite>
