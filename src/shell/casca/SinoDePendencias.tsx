import { onde } from '@nuvem/cliente/banco'
import { Bell } from 'lucide-react'
import { Link } from 'react-router'
import type { Registro } from '@/data/leituras/colecoes'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { ContagemNoBotao } from '@/data/ui/pagina/ContagemNoBotao'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'

const SEM_PESSOA = '-'

const rotuloDoSino = (abertas: number): string => {
  if (abertas === 0) return 'Minhas pendências: nada aberto'
  return `Minhas pendências: ${abertas} ${abertas === 1 ? 'aberta' : 'abertas'}`
}

export function SinoDePendencias() {
  const { uid, role, permissoes, isSuperAdmin } = useAuth()
  const abre = podeAbrir(role, 'gestor-caixa', permissoes, isSuperAdmin)
  const { data } = useCollection<Registro>(
    abre ? 'gestor_cobrancas' : semColecao,
    onde('destinatarioUid', '==', uid ?? SEM_PESSOA),
    onde('situacao', '==', 'aberta'),
  )
  const abertas = data.length
  if (!abre || (isSuperAdmin && abertas === 0)) return null
  return (
    <Link
      to="/app/gestor-caixa"
      title="Minhas pendências"
      aria-label={rotuloDoSino(abertas)}
      className="alvo-quadrado relative inline-flex items-center justify-center rounded-md text-slate-500 transition-colors hover:bg-slate-100 hover:text-slate-900"
    >
      <Bell aria-hidden size={18} />
      <ContagemNoBotao quantos={abertas} />
    </Link>
  )
}
