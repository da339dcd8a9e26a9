import { useEffect, useState } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { agruparPor } from '@/data/empresa/agruparPor'
import { fotosQueNaoSubiram } from '@/data/fotos/filaDeFotos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { RotaDoDia } from './rotasDoDia'
import { fotoEhDaVisita, fotosDaVisita } from './visitaPainel'

type Presas = Awaited<ReturnType<typeof fotosQueNaoSubiram>>

/** De que posto é a foto; a do painel é da rota. */
function deOnde(caminho: string, rotas: readonly RotaDoDia[]): string {
  const daRota = rotas.find(({ execucao }) => execucao && fotoEhDaVisita(caminho, execucao.id))
  if (!daRota?.execucao) return ''
  const { rota, execucao } = daRota
  const parada = rota.paradas.find(
    ({ postoId }) =>
      fotosDaVisita(execucao, postoId).includes(caminho) ||
      execucao.visitas.some(visita => visita.postoId === postoId && visita.assinaturaResponsavel?.dataUrl === caminho),
  )
  return parada?.postoNome ?? (rota.nome || 'Rota de visitas')
}

/** Quem já está no posto seguinte fica sabendo da foto que não subiu no anterior. */
export function FotosPresas({ rotas }: { rotas: readonly RotaDoDia[] }) {
  const agora = useAgora()
  const [presas, setPresas] = useState<Presas>([])
  // biome-ignore lint/correctness/useExhaustiveDependencies: a fila não avisa: olha-se de tempos em tempos.
  useEffect(() => {
    fotosQueNaoSubiram().then(setPresas, () => {})
  }, [agora])
  const porLugar = agruparPor(presas, ({ caminho }) => deOnde(caminho, rotas))
  porLugar.delete('')
  return [...porLugar].map(([lugar, fotos]) => (
    <Aviso key={lugar} papel="status">
      {lugar}: {pluralizar(fotos.length, 'foto ainda não subiu', 'fotos ainda não subiram')} ({fotos[0]?.ultimoErro}).
    </Aviso>
  ))
}
