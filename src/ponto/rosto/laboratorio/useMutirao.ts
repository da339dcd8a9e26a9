/*
 * Fills in the second engine's descriptor for the queued faces of both collections and keeps the
 * state a screen needs meanwhile. The queue is read on mount and after each run. comecar stops
 * early unless both engines are ready; otherwise it reads a fresh queue and hands recomputar the
 * steps to calculate and to save. Failures of reading or running end up in erro as a sentence.
 */
import { atualizarDocumento } from '@nuvem/cliente/banco'
import { useCallback, useEffect, useState } from 'react'
import { abrirImagem } from '@/data/aparelho/fotos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { getFaceLandmarks } from '@/data/rosto/face'
import { calcularDescriptorV2 } from '@/data/rosto/faceV2'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import type { BaseDeRostos, BiometriaFacial } from '../../tipos'
import { doisMotoresProntos, fraseDaFalha } from './bancada'
import { lerAsBases } from './medirAsBases'
import { type FilaDeRecomputo, filaDeRecomputo, type ResultadoDoRecomputo, recomputar } from './mutirao'

type RostoDaFila = BiometriaFacial & { colecao: BaseDeRostos }

async function lerFila(): Promise<FilaDeRecomputo<RostoDaFila>> {
  const { ponto, eventos } = await lerAsBases()
  // Tags each face with its collection: once the two lists are merged, gravar has no other way to
  // find the document.
  const de = (colecao: BaseDeRostos) => (rosto: BiometriaFacial) => ({ ...rosto, colecao })
  return filaDeRecomputo([...ponto.map(de('biometria')), ...eventos.map(de('biometria_eventos'))])
}

/**
 * Throws when the photo does not load, but returns undefined when it loads and no face or
 * descriptor comes out, so the two cases stay distinct.
 */
async function calcular({ fotoUrl }: RostoDaFila): Promise<number[] | undefined> {
  const foto = await abrirImagem(fotoUrl ?? '', 'anonymous').catch(() => null)
  if (!foto) throw new Error('a foto não carregou')
  const rosto = await getFaceLandmarks(foto, true)
  return rosto ? (await calcularDescriptorV2(foto, rosto.landmarks.positions))?.descriptorV2 : undefined
}

const gravar = ({ colecao, id }: RostoDaFila, descriptorV2: number[]) =>
  atualizarDocumento(docDoAmbiente(colecao, id), {
    descriptorV2,
    descriptorV2Em: agoraEmISO(),
    descriptorV2Origem: 'recomputo',
  })

export function useMutirao() {
  const [fila, setFila] = useState<FilaDeRecomputo<RostoDaFila>>()
  const [resultado, setResultado] = useState<ResultadoDoRecomputo | null>(null)
  const [erro, setErro] = useState('')
  const { andamento, rodar, parar } = useTrabalhoLongo()
  // The empty dependency list keeps reler the same between renders; otherwise the effect below
  // would read the bases again after each state change.
  const reler = useCallback(
    () => lerFila().then(setFila, falha => setErro(fraseDaFalha(falha, 'Não consegui ler a base.'))),
    [],
  )
  useEffect(() => void reler(), [reler])

  async function comecar(): Promise<void> {
    if (!doisMotoresProntos())
      return setErro('Carregue os dois motores antes — o mutirão usa o v1 para achar o rosto e o v2 para o embedding.')
    setErro('')
    setResultado(null)
    await rodar(async ({ sinal, aoAvancar }) => {
      // Lida de novo: quem foi recadastrado depois de a tela abrir não recebe os números da foto antiga.
      const { fila } = await lerFila()
      const aoAndar = (feitos: number) => aoAvancar({ feitos, total: fila.length })
      aoAndar(0)
      // The abort flag is passed as a function so that each call sees its current value, not the
      // one at the start.
      return recomputar({ fila, calcular, gravar, aoAndar, parar: () => sinal.aborted })
    }).then(setResultado, falha => setErro(fraseDaFalha(falha, 'O mutirão parou.')))
    // Also reached after a failed run, since the rejection is handled just above.
    await reler()
  }

  return { fila, resultado, erro, andamento, comecar, parar }
}
