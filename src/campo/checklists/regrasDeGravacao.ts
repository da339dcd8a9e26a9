import type { OutroRegistro, RegraDaColecao } from '@nuvem/comum/acesso'
import { serveDeId } from '@nuvem/comum/caminhos'
import { ehCriacao, naoMudou } from '@nuvem/comum/mudanca'
import { semUso } from '@nuvem/comum/semUso'
import type { DadosCrus } from '@nuvem/comum/valores'
import { comoLista } from '@nuvem/comum/valores'
import { ehDesenho } from '@/assinaturas/pad/ehDesenho'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { disseQuemE, quemFez } from '@/escalas/noPosto/quemFez'
import { type Ator, atorPode, atorPodeMudar, temPapel } from '@/sessao/permissoes/ator'
import { NA_RUA } from '@/sessao/permissoes/conjuntos'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { alcancaOsPostosQueGanha, estaAoAlcance } from '@/sessao/permissoes/limites'
import { fichaDe } from '../visitar/direitos'
import { quemVeOChecklist } from './checklistMotor'
import { podeEditarModelo } from './direitos'

type Escreve = RegraDaColecao<Ator>['escreve']

/** Só quem cria diz de quem é, e o servidor põe o nome. */
export const assinaModelo = ({ uid, nome }: Ator, { criadoPorUid }: DadosCrus): DadosCrus =>
  criadoPorUid === undefined ? {} : { criadoPorUid: uid, criadoPorNome: nome }

/** A de um dia que já passou não se faz outra vez; a de ontem à noite pode estar a meio. */
const aindaSeFaz = ({ diasSemana, data }: DadosCrus): boolean =>
  comoLista(diasSemana).length > 0 || (typeof data === 'string' && data >= somarDias(hoje(), -1))

export const escreveModelo: Escreve = (quem, mudanca, outro, procurar) => {
  const { antes, depois } = mudanca
  if (!alcancaOsPostosQueGanha(quem, mudanca, outro)) return false
  if (!antes)
    return (
      podeAbrir(quem.role, 'tarefas', quem.permissoes, quem.isSuperAdmin) &&
      atorPode(quem, 'inserir') &&
      depois?.criadoPorUid === quem.uid
    )
  return (
    podeEditarModelo(quem, antes) &&
    atorPodeMudar(quem, mudanca) &&
    (!depois || naoMudou(mudanca, ['criadoPorUid', 'criadoPorNome'])) &&
    // Sem ele, o supervisor nunca completaria a visita.
    semUso(mudanca, procurar, [
      {
        colecao: 'rotas_visitas',
        campo: 'checklistId',
        precisa: aindaSeFaz,
        frase: quantas =>
          `${pluralizar(quantas, 'rota de visita pede', 'rotas de visita pedem')} este checklist: escolha outro ${quantas === 1 ? 'nela' : 'nelas'} antes.`,
      },
    ])
  )
}

export function assinaExecucao(quem: Ator, pedidos: DadosCrus): DadosCrus {
  const { nome, ficha } = quemFez(quem, pedidos.funcionarioNome, pedidos.funcionarioId)
  return {
    funcionarioUid: quem.uid,
    funcionarioNome: nome,
    ...ficha,
    visivelA: quemVeOChecklist(quem.uid, pedidos.postoId),
  }
}

/** Uma rota passa também por postos de fora dos limites de quem a faz. */
function naRotaDele(quem: Ator, { visitaExecId }: DadosCrus, outro: OutroRegistro): boolean {
  const ficha = fichaDe(quem)
  return !!visitaExecId && !!ficha && outro('visitas_execucoes', visitaExecId)?.supervisorId === ficha
}

export const escreveExecucao: Escreve = (quem, mudanca, outro, procurar) => {
  const { id, depois } = mudanca
  if (!depois || !ehCriacao(mudanca) || !temPapel(quem, ...NA_RUA)) return false
  const { checklistId, postoId, clienteId, funcionarioNome, funcionarioId, em } = depois
  // O servidor vai atrás de cada um: o que não é um id deixaria o checklist sem correções nem avisos.
  if (!serveDeId(checklistId) || ![postoId, clienteId].every(lugar => !lugar || serveDeId(lugar))) return false
  if (!disseQuemE(quem, { nome: funcionarioNome, funcionarioId, em }, procurar)) return false
  return estaAoAlcance('checklists_execucoes', quem, { id, dados: depois }) || naRotaDele(quem, depois, outro)
}

export const assinaAssinatura = ({ uid }: Ator, { postoId }: DadosCrus): DadosCrus => ({
  visivelA: quemVeOChecklist(uid, postoId),
})

/** Na mesma gravação da execução, por quem a fez. */
export const escreveAssinatura: Escreve = (quem, mudanca, outro) => {
  const execucao = outro('checklists_execucoes', mudanca.id)
  return (
    ehCriacao(mudanca) &&
    execucao?.funcionarioUid === quem.uid &&
    (execucao.postoId ?? null) === (mudanca.depois?.postoId ?? null) &&
    (execucao.clienteId ?? null) === (mudanca.depois?.clienteId ?? null) &&
    ehDesenho(mudanca.depois?.dataUrl)
  )
}
