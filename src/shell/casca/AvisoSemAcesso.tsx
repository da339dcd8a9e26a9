import { TriangleAlert, X } from 'lucide-react'
import { useState } from 'react'
import { useLocation } from 'react-router'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { telaDoSistema } from '@/sessao/permissoes/registro'

/** Diz por que se abriu outra tela no lugar da que a pessoa pediu. */
export function AvisoSemAcesso() {
  const { key, state } = useLocation()
  const { role, permissoes, isSuperAdmin } = useAuth()
  const [fechadoEm, setFechadoEm] = useState<string>()
  const tela: unknown = state?.semAcessoA
  const recusada = typeof tela === 'string' && !podeAbrir(role, tela, permissoes, isSuperAdmin)
  // A região existe sempre: um leitor de tela só lê o que muda dentro dela.
  return (
    <div role="status">
      {recusada && fechadoEm !== key && (
        <div className="flex items-center gap-2 border-b border-amber-200 bg-amber-50 py-1 pr-2 pl-4 text-sm text-amber-950 sm:pl-6">
          <TriangleAlert aria-hidden size={16} className="shrink-0 text-amber-600" />
          <p className="min-w-0 flex-1">
            O seu acesso não inclui <strong>{telaDoSistema(tela)?.rotulo ?? 'esta tela'}</strong>. Se você precisa dela,
            peça a um administrador.
          </p>
          <BotaoIcone title="Fechar o aviso" onClick={() => setFechadoEm(key)}>
            <X aria-hidden size={16} />
          </BotaoIcone>
        </div>
      )}
    </div>
  )
}
