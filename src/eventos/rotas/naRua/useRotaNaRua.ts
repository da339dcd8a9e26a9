import { vibrar } from '@nuvem/cliente/aparelho'
import { useLayoutEffect, useRef, useState } from 'react'
import type { SaidasPorConfirmar } from '@/campo/visitar/cerca'
import { comEsteAparelho } from '@/campo/visitar/gravarRota'
import { seguidaNoutroAparelho } from '@/campo/visitar/NoutroAparelho'
import { comprimirFoto } from '@/data/aparelho/fotos'
import { agoraEmISO, agoraEmMs, paraISO, paraMs } from '@/data/calendario/fuso'
import { idNoAparelho } from '@/data/gravacao/idNoAparelho'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import { useAcompanharPosicao } from '@/data/mapa/useAcompanharPosicao'
import { gravarDaRua } from '@/data/offline/gravarDaRua'
import { assumirRecusa } from '@/data/offline/pendencias'
import { rascunhosDoAparelho } from '@/data/offline/rascunhosDoAparelho'
import { useToast } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { RotaDaNoite } from '../../tipos'
import type { ExecucaoDaRota, FotoDaRota, PassagemDaRota, PosicaoNaRota } from '../../tiposDaNoite'
import {
  comMarcas,
  comQuemEstaFora,
  continuaNaParada,
  fimDaRota,
  type LugaresDaRota,
  MAXIMO_DE_PONTOS,
  type Marca,
  marcasAGuardar,
  marcasDaPosicao,
  minutosDaParadaCurta,
  minutosQueProvam,
  pedePonto,
  trilhaCom,
} from './andamento'
import { nomeNaRota } from './regrasDeGravacao'

const CHEGOU = [200, 100, 200]
const SAIU_CEDO = [400, 150, 400]

type Mudanca = (passagens: readonly PassagemDaRota[]) => PassagemDaRota[]

const ehChegada = ({ campo }: Marca): boolean => campo === 'chegadaEm'

/** Quem está numa casa abre outras telas do aplicativo, e o telefone larga a página: a chegada por gravar espera no aparelho. */
const chegadasNoAparelho = rascunhosDoAparelho<{ inicioEm: string; chegadas: Marca[] }>(
  'tarvo-rota-da-noite-chegadas:',
  ({ chegadas }) => Array.isArray(chegadas),
)

interface Props {
  execucao: ExecucaoDaRota
  rota: RotaDaNoite
  lugares: LugaresDaRota
}

/** Uma rota em andamento neste telefone: o que a posição marca sozinha, as fotos das tarefas e as notas. */
export function useRotaNaRua({ execucao, rota, lugares }: Props) {
  const notify = useToast()
  const { ator } = useAuth()
  const [posicao, setPosicao] = useState<PosicaoDoAparelho | null>(null)
  const [semGps, setSemGps] = useState('')
  /** A tarefa cuja foto está sendo enviada. */
  const [enviando, setEnviando] = useState('')
  const guardada = useRef(execucao)
  useLayoutEffect(() => {
    guardada.current = execucao
  })
  /** O que já saiu daqui e a leitura ao vivo ainda pode não mostrar: quem grava a seguir não o desfaz. */
  const emCurso = useRef(new Set<Mudanca>())
  const pontos = useRef<PosicaoNaRota[]>([])
  const ultimoPonto = useRef<number | null>(null)
  const trilhasACaminho = useRef(0)
  const saidas = useRef<SaidasPorConfirmar>(new Map())
  /** As chegadas que este telefone viu, e a rota guardada ainda não tem. */
  const [vistas, setVistas] = useState(() => chegadasNoAparelho.abrir(execucao.id)?.chegadas ?? [])
  /** As mesmas, para a posição que vem antes de a tela se desenhar. */
  const vistasJa = useRef(vistas)
  /** De cada casa, também se depois ele só passou: a foto e a nota que se começaram lá acabam-se já a caminho. */
  const ultimaChegada = useRef(new Map<string, string>())
  const ultimaLeitura = useRef(paraMs(execucao.iniciadaEm) ?? 0)

  const passagensDeAgora = () =>
    [...emCurso.current].reduce((passagens, mudar) => mudar(passagens), guardada.current.passagens)

  function lembrarVistas(chegadas: Marca[]) {
    if (!chegadas.length && !vistasJa.current.length) return
    vistasJa.current = chegadas
    setVistas(chegadas)
    for (const { localId, em } of chegadas) ultimaChegada.current.set(localId, em)
    if (chegadas.length) chegadasNoAparelho.guardar(execucao.id, { inicioEm: execucao.iniciadaEm, chegadas })
    else chegadasNoAparelho.esquecer(execucao.id)
  }

  /** O telefone que adormeceu só entrega ao acordar o que leu antes. A hora que não pode ser é a de agora. */
  function horaDaLeitura(lidaEm: number): number {
    const agora = agoraEmMs()
    const em = agora - (Date.now() - lidaEm)
    ultimaLeitura.current = em >= ultimaLeitura.current && em <= agora ? em : agora
    return ultimaLeitura.current
  }

  /** O que se faz numa casa prova que se chegou a ela, e só a ela: as vizinhas podem ter a mesma cerca. */
  const naPassagem =
    (localId: string, mudar: (passagem: PassagemDaRota) => PassagemDaRota): Mudanca =>
    passagens =>
      passagens.map(passagem => {
        if (passagem.localId !== localId) return passagem
        return mudar({ ...passagem, chegadaEm: passagem.chegadaEm ?? ultimaChegada.current.get(localId) ?? null })
      })

  /** O que a pessoa faz diz também com que aparelho ela anda. */
  const gravarGesto = (mudanca: Mudanca, fotos: readonly ItemDoLote[] = []) => gravar(mudanca, comEsteAparelho(), fotos)

  async function gravar(mudanca: Mudanca, outros: Partial<ExecucaoDaRota> = {}, fotos: readonly ItemDoLote[] = []) {
    emCurso.current.add(mudanca)
    const data = { ...outros, passagens: passagensDeAgora(), porJuntar: true }
    try {
      await gravarEmLote([
        ...fotos,
        { name: 'eventos_rotas_execucoes', id: execucao.id, data, atualizar: true, semLog: true },
      ])
    } finally {
      emCurso.current.delete(mudanca)
    }
  }

  function avisarSaidas(antes: readonly PassagemDaRota[], depois: readonly PassagemDaRota[]) {
    for (const [i, passagem] of depois.entries()) {
      if (antes[i]!.saidaEm || !passagem.saidaEm) continue
      const minutos = minutosDaParadaCurta(passagem, rota.permanenciaMinMin)
      if (minutos === null) continue
      vibrar(SAIU_CEDO)
      const casa = rota.paradas.find(({ localId }) => localId === passagem.localId)?.localNome
      notify(
        `Você ficou ${minutos} min em ${casa} — o combinado é ${rota.permanenciaMinMin}. A central é avisada.`,
        'error',
      )
    }
  }

  function seguir(lida: PosicaoDoAparelho, lidaEm = Date.now()) {
    setPosicao(lida)
    setSemGps('')
    const antes = passagensDeAgora()
    if (guardada.current.finalizadaEm || fimDaRota(antes) || seguidaNoutroAparelho(guardada.current)) {
      saidas.current.clear()
      return lembrarVistas([])
    }
    const agora = horaDaLeitura(lidaEm)
    const semChegada = new Set(antes.flatMap(({ localId, chegadaEm }) => (chegadaEm ? [] : [localId])))
    const porGravar = vistasJa.current.filter(({ localId }) => semChegada.has(localId))
    const esperavam = comQuemEstaFora(porGravar, lugares, lida, agora)
    const marcas = marcasDaPosicao(comMarcas(esperavam)(antes), lugares, lida, agora, saidas.current)
    // A quem volta à casa por que só tinha passado, a saída de então não confirma a próxima.
    for (const { localId } of marcas) saidas.current.delete(localId)
    if (marcas.some(ehChegada)) vibrar(CHEGOU)
    const minutos = minutosQueProvam(antes, rota)
    const { guardar, esperam } = marcasAGuardar(marcas, esperavam, { agora, minutos })
    lembrarVistas([...esperam, ...guardar.filter(ehChegada)])
    const mudanca = comMarcas(guardar)
    avisarSaidas(antes, mudanca(antes))

    const aqui = { lat: lida.lat, lng: lida.lng, em: paraISO(agora) }
    const comPonto = pedePonto(ultimoPonto.current, agora)
    if (comPonto) {
      ultimoPonto.current = agora
      pontos.current = [...pontos.current, aqui].slice(-MAXIMO_DE_PONTOS)
    }
    // Sem sinal basta uma gravação à espera: a seguinte leva a trilha inteira. Uma chegada ou saída nunca espera.
    if (!guardar.length && (!comPonto || trilhasACaminho.current)) return
    trilhasACaminho.current++
    const finalizadaEm = fimDaRota(mudanca(antes))
    gravar(mudanca, {
      trilha: trilhaCom(guardada.current, pontos.current),
      ultimaPosicao: aqui,
      ...(finalizadaEm && { finalizadaEm }),
    })
      .catch(erro => {
        assumirRecusa(erro)
        notify(`Não consegui gravar a passagem. ${mensagemDeErro(erro, 'gravar a passagem')}`, 'error')
      })
      .finally(() => {
        trilhasACaminho.current--
      })
  }

  useAcompanharPosicao({
    titulo: 'Rota da noite',
    mensagem: 'A sua posição é seguida enquanto a rota está aberta.',
    paraQue: 'a rota da noite',
    aoLer: seguir,
    aoFalhar: setSemGps,
  })

  const fotoNova = (localId: string, dataUrl: string) => {
    const id = idNoAparelho('foto')
    const data: Omit<FotoDaRota, 'id'> = {
      execucaoId: execucao.id,
      localId,
      dataUrl,
      em: agoraEmISO(),
      porNome: ator ? nomeNaRota(ator) : '',
    }
    return { id, item: { name: 'eventos_rota_fotos', id, data, criar: true, semLog: true } satisfies ItemDoLote }
  }

  async function fazerTarefa(localId: string, lugar: number, arquivo: Blob) {
    setEnviando(`${localId}:${lugar}`)
    try {
      const { id: fotoId, item } = fotoNova(localId, await comprimirFoto(arquivo))
      const feitaEm = agoraEmISO()
      const mudanca = naPassagem(localId, passagem => ({
        ...passagem,
        tarefas: passagem.tarefas.map((t, i) => (i === lugar && !t.feitaEm ? { ...t, feitaEm, fotoId } : t)),
      }))
      await gravarDaRua(gravarGesto(mudanca, [item]), 'Foto da rota da noite')
      notify('Tarefa registrada.')
    } catch (erro) {
      notify(`Não consegui enviar a foto. ${mensagemDeErro(erro, 'enviar a foto')}`, 'error')
    } finally {
      setEnviando('')
    }
  }

  /** Responde se a nota ficou registrada; se não, já disse por quê. */
  async function anotar(localId: string, texto: string, foto: string | null): Promise<boolean> {
    const nova = foto ? fotoNova(localId, foto) : null
    const achado = { texto: texto.trim(), fotoId: nova?.id ?? null, em: agoraEmISO() }
    const mudanca = naPassagem(localId, passagem => ({
      ...passagem,
      achados: passagem.achados.some(({ em }) => em === achado.em) ? passagem.achados : [...passagem.achados, achado],
    }))
    try {
      await gravarDaRua(gravarGesto(mudanca, nova ? [nova.item] : []), 'Anotação da rota da noite')
      notify('Anotação registrada.')
      return true
    } catch (erro) {
      notify(`Não consegui gravar a anotação. ${mensagemDeErro(erro, 'gravar a anotação')}`, 'error')
      return false
    }
  }

  return {
    passagens: comMarcas(vistas)(execucao.passagens),
    noutroAparelho: seguidaNoutroAparelho(execucao),
    seguirComEste: () => void gravarGesto(passagens => [...passagens]).catch(assumirRecusa),
    semGps,
    enviando,
    continuaEm: (localId: string) => continuaNaParada(lugares.get(localId), posicao),
    fazerTarefa,
    anotar,
  }
}
