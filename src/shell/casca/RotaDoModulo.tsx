import { Suspense } from 'react'
import { useParams } from 'react-router'
import { PaginaEmConstrucao } from '../inicio/PaginaEmConstrucao'
import { useSalas } from '../inicio/salas'
import { Esperando } from '../inicio/telasDeBloqueio'
import { telaDoSistema } from '../permissoes/registro'

export function RotaDoModulo() {
  const { key = 'dashboard' } = useParams()
  const { telas } = useSalas()
  const Tela = Object.hasOwn(telas, key) ? telas[key] : undefined
  if (!Tela) return <PaginaEmConstrucao titulo={telaDoSistema(key)?.label ?? key.replaceAll('-', ' ')} />
  return (
    <Suspense fallback={<Esperando texto="Carregando módulo..." />}>
      <Tela />
    </Suspense>
  )
}
