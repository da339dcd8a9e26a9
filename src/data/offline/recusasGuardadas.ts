import { autenticacao } from '@nuvem/cliente/contas'
import type { EscritaRecusada } from '@nuvem/cliente/fila'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { colecaoDoDocumento, idDoCaminho, lugarDaColecao } from '@nuvem/comum/caminhos'
import type { Escrita } from '@nuvem/comum/escrita'
import type { DadosCrus } from '@nuvem/comum/valores'
import { nomeDoTipo } from '@/sessao/permissoes/colecoes'
import { dataHoraBrAs } from '../calendario/textos'
import { chavesDoRegistro } from '../chaves/catalogo'
import { alvoDoRegistro } from '../trilha/alvo'
import { ehAuditada } from '../trilha/oQueSeConta'
import { avisarRecusa, concluirPendencia, esvaziarPendencias, recusarPendencia, registrarPendencia } from './pendencias'

interface RegistroDaPessoa {
  caminho: string
  colecao: string
  id: string
  dados: DadosCrus
}

/** O que a pessoa gravou, sem o que o sistema escreve junto; nada, quando foi só isso. */
function registroDaPessoa(escritas: readonly Escrita[]): RegistroDaPessoa | undefined {
  for (const escrita of escritas) {
    const { ambiente, colecao } = lugarDaColecao(colecaoDoDocumento(escrita.caminho))
    if (ambiente && ehAuditada(colecao, null, 'alteracao'))
      return {
        caminho: escrita.caminho,
        colecao,
        id: idDoCaminho(escrita.caminho),
        dados: 'dados' in escrita ? escrita.dados : {},
      }
  }
}

function rotuloDoRegistro({ colecao, dados }: RegistroDaPessoa, criadaEm: number): string {
  const tipo = nomeDoTipo(colecao)
  const nome = alvoDoRegistro(colecao, dados, '')
  return `${tipo.charAt(0).toUpperCase()}${tipo.slice(1)}${nome && ` "${nome}"`} de ${dataHoraBrAs(criadaEm)}`
}

export function rotuloDaRecusa(escritas: readonly Escrita[], criadaEm: number): string | null {
  const registro = registroDaPessoa(escritas)
  return registro ? rotuloDoRegistro(registro, criadaEm) : null
}

async function contarRecusa({ id: recusadaId, escritas, criadaEm, erro }: EscritaRecusada): Promise<void> {
  const nuvem = nuvemAtual()
  const registro = registroDaPessoa(escritas)
  if (!registro) return nuvem.esquecerRecusada(recusadaId)
  const { colecao, id, dados } = registro
  const aviso = avisarRecusa(erro, rotuloDoRegistro(registro, criadaEm), {
    esquecer: () => nuvem.esquecerRecusada(recusadaId),
    ...('criadoEm' in dados && { repetir: () => nuvem.repetirRecusada(recusadaId) }),
  })
  // O servidor só diz que um documento já existia; a pessoa precisa saber de quem é o CPF.
  const { chavePerdida } = await import('../chaves/reservas')
  const perdida = await chavePerdida(colecao, chavesDoRegistro(colecao, dados), id)
  if (perdida) recusarPendencia(aviso, perdida.message)
}

const CONFERIR_MS = 500

/** O que já esperava neste aparelho quando a página abriu conta-se com o que ela gravar: um por registro. */
function acompanharOQueEsperava(): { recomecar: () => void; parar: () => void } {
  const avisos = new Map<string, string>()
  let relogio: ReturnType<typeof setTimeout> | undefined
  function conferir() {
    relogio = undefined
    const esperam = new Map<string, string>()
    for (const { escritas, criadaEm } of nuvemAtual().esperandoDeAntes) {
      const registro = registroDaPessoa(escritas)
      if (registro && !esperam.has(registro.caminho))
        esperam.set(registro.caminho, rotuloDoRegistro(registro, criadaEm))
    }
    for (const [caminho, aviso] of avisos)
      if (!esperam.has(caminho)) {
        avisos.delete(caminho)
        concluirPendencia(aviso)
      }
    for (const [caminho, rotulo] of esperam) if (!avisos.has(caminho)) avisos.set(caminho, registrarPendencia(rotulo))
  }
  const marcar = () => {
    relogio ??= setTimeout(conferir, CONFERIR_MS)
  }
  const parar = nuvemAtual().aoMudarEspera(marcar)
  marcar()
  return {
    recomecar: () => {
      avisos.clear()
      marcar()
    },
    parar: () => {
      clearTimeout(relogio)
      parar()
    },
  }
}

/**
 * Quem gravou pode ter saído da tela, ou recarregado a página: o que ainda espera, e a recusa que chega tarde, só o alcançam
 * por aqui. Nada disso se mostra a outra pessoa que entre no mesmo aparelho.
 */
export function ouvirRecusasGuardadas(): () => void {
  const doQueEsperava = acompanharOQueEsperava()
  let quem = autenticacao().usuario?.uid
  const pararDeContas = autenticacao().aoMudar(usuario => {
    if (usuario?.uid === quem) return
    quem = usuario?.uid
    esvaziarPendencias()
    doQueEsperava.recomecar()
  })
  const pararDeRecusas = nuvemAtual().aoRecusarGuardada(
    recusa => void contarRecusa(recusa).catch(erro => console.warn('[offline] recusa sem detalhe', erro)),
  )
  return () => {
    doQueEsperava.parar()
    pararDeContas()
    pararDeRecusas()
    esvaziarPendencias()
  }
}
