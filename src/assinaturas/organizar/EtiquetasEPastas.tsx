/*
 * Reads the tags and the folders of the signature area and shows the two management panels side by
 * side. Both readings must arrive before either panel is drawn, so the panels receive loaded lists
 * and need no loading state of their own.
 */
import { useCollection } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { GerenciarEtiquetas } from './GerenciarEtiquetas'
import { GerenciarPastas } from './GerenciarPastas'

/** O que se cria à mão para organizar os documentos. */
export function EtiquetasEPastas() {
  const etiquetas = useCollection('assinaturas_etiquetas')
  const pastas = useCollection('assinaturas_pastas')
  // One error stands for both readings; if both fail, the one from the tags is shown. It is tested
  // before the loading state, so a failure on one side is not hidden behind a skeleton while the
  // other side is still loading.
  const erro = etiquetas.erro ?? pastas.erro
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as etiquetas e as pastas')} />
  if (etiquetas.carregando || pastas.carregando) return <Esqueleto linhas={4} altura="h-10" />
  return (
    <div className="grid items-start gap-6 lg:grid-cols-2">
      <section aria-label="Etiquetas" className="flex min-w-0 flex-col gap-3">
        <h3 className="text-sm font-semibold text-slate-900">Etiquetas</h3>
        <GerenciarEtiquetas etiquetas={etiquetas.data} />
      </section>
      <section aria-label="Pastas" className="flex min-w-0 flex-col gap-3">
        <h3 className="text-sm font-semibold text-slate-900">Pastas</h3>
        <GerenciarPastas pastas={pastas.data} />
      </section>
    </div>
  )
}
