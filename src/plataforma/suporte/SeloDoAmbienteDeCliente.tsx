import { useEffect, useState } from 'react'
import { autorDaTrilha } from '@/data/trilha/autor'
import { registrarAcaoNaTrilha } from '@/data/trilha/registrar'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { guardarEscolhaDoMenuDoSuporte, lerEscolhaDoMenuDoSuporte } from '@/sessao/permissoes/suporte'
import { ambienteDoSuporte } from '@/shell/inicio/suporte'
import { acaoDaEntrada } from './registro'
import { sairDoSuporte } from './sairDoSuporte'
import { entradaRegistrada, marcarEntrada, tomarMotivo } from './visita'

const CONFERIR_DE_NOVO_MS = 500
const CONFERENCIAS = 20

/** Escreve a entrada no histórico do cliente, uma vez por visita, assim que se sabe quem entrou. */
function useRegistroDaEntrada(orgId: string | null, uid: string | null): void {
  useEffect(() => {
    if (!orgId || !uid || entradaRegistrada(orgId, uid)) return
    let restam = CONFERENCIAS
    let relogio: ReturnType<typeof setTimeout>
    const conferir = () => {
      if (autorDaTrilha()) {
        const motivo = tomarMotivo(orgId)
        marcarEntrada(orgId, uid)
        registrarAcaoNaTrilha(acaoDaEntrada(motivo))
      } else if (--restam > 0) relogio = setTimeout(conferir, CONFERIR_DE_NOVO_MS)
      else console.warn('[Acesso da Tarvo] sem autor identificado: a entrada não foi registrada.')
    }
    conferir()
    return () => clearTimeout(relogio)
  }, [orgId, uid])
}

function trocarMenu(): void {
  guardarEscolhaDoMenuDoSuporte(lerEscolhaDoMenuDoSuporte() === 'tudo' ? 'cliente' : 'tudo')
  location.reload()
}

/** Lembra à equipe da plataforma que ela está dentro do ambiente de um cliente. */
export function SeloDoAmbienteDeCliente() {
  const { isSuperAdmin, uid, orgId, orgMeta, trocarAmbiente } = useAuth()
  const notify = useToast()
  const [saindo, setSaindo] = useState(false)
  const dentro = isSuperAdmin && ambienteDoSuporte() === orgId
  useRegistroDaEntrada(dentro ? orgId : null, uid)
  if (!dentro) return null

  const sair = async () => {
    setSaindo(true)
    if (await sairDoSuporte(trocarAmbiente, orgId, '/console')) return
    setSaindo(false)
    notify('Não consegui registrar a saída. Confira a conexão e tente de novo.', 'error')
  }
  const nome = orgMeta?.nome || orgId
  return (
    <div
      role="status"
      className="camada-menu fixed bottom-3 left-1/2 flex max-w-[calc(100vw-1.5rem)] -translate-x-1/2 items-center gap-2 rounded-full border border-amber-300 bg-amber-50 py-1 pr-1 pl-4 text-sm whitespace-nowrap text-amber-950 shadow-lg print:hidden"
    >
      <span aria-hidden className="size-2 shrink-0 rounded-full bg-amber-500" />
      {orgMeta?.demonstracao ? (
        <strong>Demonstração</strong>
      ) : (
        <span className="min-w-0 truncate" title={nome}>
          <span className="max-sm:hidden">Ambiente de cliente: </span>
          <strong>{nome}</strong>
        </span>
      )}
      <Botao variante="fantasma" className="rounded-full max-sm:hidden" onClick={trocarMenu}>
        {lerEscolhaDoMenuDoSuporte() === 'tudo' ? 'Ver como o cliente' : 'Ver tudo'}
      </Botao>
      <Botao variante="secundario" className="rounded-full" disabled={saindo} onClick={sair}>
        {saindo ? 'Saindo…' : 'Voltar ao console'}
      </Botao>
    </div>
  )
}
