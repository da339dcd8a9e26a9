import { lerDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { fotoParaOPapel } from '@/data/fotos/enderecos'
import { docDoAmbiente } from '@/data/leituras/referencias'
import type { ExecucaoChecklist } from '../../checklists/checklistMotor'
import { lerFotos } from '../../checklists/registros/imprimir'
import type { ExecucaoVisita, VisitaAoPosto } from '../../visitar/tipos'
import { fotosDaVisita } from '../../visitar/visitaPainel'
import type { DoRelatorioDaVisita } from '../servidor/antesEChecklistDaVisita.funcao'
import type { EnvioDoRelatorioDaVisita } from '../tipos'
import type { ChecklistDoRelatorio, DadosDoRelatorioDaVisita } from './papelDaVisita'
import { verLinkDaVisita } from './visitaEnvio'
import { checklistDaVisita } from './visitaRelatorio'

const antesEChecklist =
  noServidor<typeof import('../servidor/antesEChecklistDaVisita.funcao')>('antesEChecklistDaVisita')

interface DaVisita {
  exec: ExecucaoVisita
  postoId: string
  envio: EnvioDoRelatorioDaVisita | null
}

/** O que não se conseguiu ler fica de fora, e o relatório sai com o resto. */
const ou = <T>(leitura: Promise<T>, senao: T): Promise<T> => leitura.catch(() => senao)

/** Sem sinal, o que está no aparelho: as correções e as visitas de antes são do servidor. */
async function doAparelho(execId: string, visita: VisitaAoPosto | undefined): Promise<DoRelatorioDaVisita> {
  const id = visita?.checklist?.execId
  const guardado = id && (await lerDocumento(docDoAmbiente('checklists_execucoes', id))).data<ExecucaoChecklist>()
  const feito = guardado ? { ...guardado, id } : null
  const execucao = visita ? checklistDaVisita(feito, execId, visita.postoId) : null
  return { checklist: execucao && { execucao, tratativas: [] }, historico: [], cliente: null }
}

const fotosDoChecklist = ({ execucao, tratativas }: ChecklistDoRelatorio): string[] =>
  [...execucao.itens.flatMap(({ fotos }) => fotos), ...tratativas.flatMap(({ resolucao }) => resolucao?.fotos ?? [])]
    // Só as dele: o registro podia citar o arquivo de outro.
    .filter(caminho => caminho.split('/')[3] === execucao.id)

/** O que o relatório de um posto mostra além do que está na rota. Nunca falha. */
export async function dadosDoRelatorioDaVisita({
  exec,
  postoId,
  envio,
}: DaVisita): Promise<
  Pick<DadosDoRelatorioDaVisita, 'checklist' | 'historico' | 'fotos' | 'link'> & Pick<DoRelatorioDaVisita, 'cliente'>
> {
  const visita = exec.visitas.find(dela => dela.postoId === postoId)
  const [{ checklist, historico, cliente }, endereco] = await Promise.all([
    ou(
      antesEChecklist({ execId: exec.id, postoId }).catch(() => doAparelho(exec.id, visita)),
      { checklist: null, historico: [], cliente: null },
    ),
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
    historico,
    cliente,
    fotos: await ou(lerFotos(caminhos, fotoParaOPapel), {}),
    link: endereco?.link ?? null,
  }
}
