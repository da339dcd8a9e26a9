import { lerDocumento, onde } from '@nuvem/cliente/banco'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { fotoParaOPapel } from '@/frota/fotos/enderecos'
import { lerAcao } from '../../checklists/acoes'
import { type ExecucaoChecklist, lerExecucao } from '../../checklists/checklistMotor'
import { lerFotos } from '../../checklists/registros/imprimir'
import type { ExecucaoVisita, VisitaAoPosto } from '../../visitar/tipos'
import { fotosDaVisita } from '../../visitar/visitaPainel'
import type { EnvioDoRelatorioDaVisita } from '../tipos'
import type { ChecklistDoRelatorio, DadosDoRelatorioDaVisita } from './papelDaVisita'
import { verLinkDaVisita } from './visitaEnvio'
import { historicoDoPosto, tratativaDoRelatorio } from './visitaRelatorio'

interface DaVisita {
  exec: ExecucaoVisita
  postoId: string
  clienteId: string | null
  envio: EnvioDoRelatorioDaVisita | null
}

/** O que não se conseguiu ler fica de fora, e o relatório sai com o resto. */
const ou = <T>(leitura: Promise<T>, senao: T): Promise<T> => leitura.catch(() => senao)

async function lerChecklist(
  execId: string,
  postoId: string,
  visita: VisitaAoPosto | undefined,
): Promise<ChecklistDoRelatorio | null> {
  const id = visita?.checklist?.execId
  const guardado = id ? await lerDocumento(docDoAmbiente('checklists_execucoes', id)) : null
  const feito = guardado?.exists() && guardado.data<ExecucaoChecklist>()
  // Um registro copiado podia citar o checklist de outra rota, ou de outro posto.
  if (!id || !feito || feito.visitaExecId !== execId || feito.visitaPostoId !== postoId) return null
  const acoes = await ou(lerUmaVez('checklists_acoes', onde('execId', '==', id)), [])
  return { execucao: lerExecucao(feito, id), tratativas: acoes.map(acao => tratativaDoRelatorio(lerAcao(acao))) }
}

const fotosDoChecklist = ({ execucao, tratativas }: ChecklistDoRelatorio): string[] =>
  [...execucao.itens.flatMap(({ fotos }) => fotos), ...tratativas.flatMap(({ resolucao }) => resolucao?.fotos ?? [])]
    // Só as dele: o registro podia citar o arquivo de outro.
    .filter(caminho => caminho.split('/')[3] === execucao.id)

/** O que o relatório de um posto mostra além do que está na rota. Nunca falha. */
export async function dadosDoRelatorioDaVisita({
  exec,
  postoId,
  clienteId,
  envio,
}: DaVisita): Promise<Pick<DadosDoRelatorioDaVisita, 'checklist' | 'historico' | 'fotos' | 'link'>> {
  const visita = exec.visitas.find(dela => dela.postoId === postoId)
  const [checklist, envios, endereco] = await Promise.all([
    ou(lerChecklist(exec.id, postoId, visita), null),
    ou(lerUmaVez('visitas_envios', onde('postoId', '==', postoId)), []),
    envio?.temLink ? ou(verLinkDaVisita(exec.id, postoId), null) : null,
  ])
  const assinatura = visita?.assinaturaResponsavel?.dataUrl
  const caminhos = [
    ...fotosDaVisita(exec, postoId),
    ...(checklist ? fotosDoChecklist(checklist) : []),
    ...(assinatura && !assinatura.startsWith('data:') ? [assinatura] : []),
  ]
  return {
    checklist,
    historico: historicoDoPosto(envios, { execId: exec.id, data: exec.data, clienteId }),
    fotos: await ou(lerFotos(caminhos, fotoParaOPapel), {}),
    link: endereco?.link ?? null,
  }
}
