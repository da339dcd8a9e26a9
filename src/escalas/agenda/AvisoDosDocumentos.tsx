/*
 * Warns about expired and soon-to-expire documents of people who hold a posting in force and are
 * active today. The postings give a set of person ids, the staff records are narrowed by it, and
 * documentosAVencer turns them into the notices and the set of people barred from their post.
 * Those two results set the tone, title, summary and list of a collapsible alert.
 */
import { memo } from 'react'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { type AvisoDeDocumento, documentosAVencer } from './documentosAVencer'
import type { Agenda } from './useAgenda'

/**
 * Expired documents lead the title. With 5 notices, 2 of them expired, the title speaks of 2
 * expired and ends in "· 3 vencendo"; with none expired, just the expiring ones are named.
 */
const tituloDe = (avisos: readonly AvisoDeDocumento[]): string => {
  const vencidos = avisos.filter(({ vencido }) => vencido).length
  const vencendo = avisos.length - vencidos
  if (!vencidos) return pluralizar(vencendo, 'documento vencendo', 'documentos vencendo')
  const titulo = pluralizar(vencidos, 'documento vencido', 'documentos vencidos')
  return vencendo ? `${titulo} · ${vencendo} vencendo` : titulo
}

/**
 * Memoized because the page renders again on each filter or clock change, while these three props
 * often stay the same.
 */
export const AvisoDosDocumentos = memo(
  ({ funcionarios, escalas, hoje }: Pick<Agenda, 'funcionarios' | 'escalas' | 'hoje'>) => {
    const { role, permissoes, isSuperAdmin } = useAuth()
    const abreAsFichas = podeAbrir(role, 'funcionarios', permissoes, isSuperAdmin)
    // A set gives constant-time lookup and counts a person with several postings once.
    const lotados = new Set(escalas.filter(lotacaoEmVigor).map(({ funcionarioId }) => funcionarioId))
    const { impedidos, avisos } = documentosAVencer(
      funcionarios.filter(ficha => lotados.has(ficha.id) && estaAtivaEm(ficha, hoje)),
      hoje,
    )
    if (!avisos.length) return null
    // The tone turns grave as soon as one person is barred. The summary is false, and so not
    // shown, when nobody is.
    return (
      <AlertaRecolhivel
        tom={impedidos.size ? 'grave' : 'atencao'}
        titulo={tituloDe(avisos)}
        resumo={
          impedidos.size > 0 &&
          pluralizar(impedidos.size, 'pessoa não pode assumir o posto', 'pessoas não podem assumir o posto')
        }
      >
        <div className="max-h-64 overflow-y-auto text-sm">
          <ListaLonga itens={avisos} idDe={({ funcionarioId, doc }) => `${funcionarioId} ${doc}`} alturaDoItem={24}>
            {({ funcionarioId, nome, doc, validade, vencido }) => (
              <p className="py-0.5">
                {abreAsFichas ? (
                  <LinkDeRota to={`/app/funcionarios?ficha=${encodeURIComponent(funcionarioId)}&aba=documentos`}>
                    {nome}
                  </LinkDeRota>
                ) : (
                  <span className="font-medium">{nome}</span>
                )}{' '}
                — {doc} {vencido ? 'venceu' : 'vence'} em {diaBr(validade)}
              </p>
            )}
          </ListaLonga>
        </div>
      </AlertaRecolhivel>
    )
  },
)
