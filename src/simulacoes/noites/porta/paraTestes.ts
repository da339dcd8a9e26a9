import { noServidor } from '@nuvem/cliente/funcoes'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { vi } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, paraISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { dispensarPendencia, pendenciasAtuais } from '@/data/offline/pendencias'
import { comAsTrocasPorVir } from '@/eventos/escalar/trocaNaPorta'
import { fimPrevistoDoEvento } from '@/eventos/noite/horasDaNoite'
import { decidirNaPorta } from '@/eventos/porta/decisaoDaPorta'
import { type CredencialDoTotem, credencialDeAgora, recusaDaPassagem } from '@/eventos/porta/fornecedoresNaPorta'
import { noiteDaPessoa, noitesDaPorta } from '@/eventos/porta/noitesDaPorta'
import {
  type Desfecho,
  type Identificado,
  type LugarDoRegistro,
  type LugarNaEquipe,
  registrarEntrada,
  registrarSaida,
  registrarTroca,
} from '@/eventos/porta/registrar'
import { registrarAcessoDeFornecedor } from '@/eventos/porta/registrarAcessoDeFornecedor'
import type { AcaoNaPorta } from '@/eventos/porta/tentativas'
import type { AcessoDeTerceiro, Evento, LocalDeEvento } from '@/eventos/tipos'
import { idDaPresenca, type PresencaDeEvento, type TrocaNaPorta } from '@/eventos/tiposDaNoite'
import type { Vida } from '../../paraTestes'

/** O que o coordenador faz quando a porta pergunta se alguém de fora da equipe entra: diz de quem é o lugar, ou que não. */
export type Coordenador = (faltam: readonly { prestadorId: string }[], vagas: readonly string[]) => string | null

type Totem = typeof import('@/eventos/porta/servidor/terceirosTotem.funcao')
type Passagem = typeof import('@/eventos/fornecedores/servidor/registrarAcessoDeTerceiro.funcao')

interface Copia {
  totem: { dispositivoId: string; totemNome: string; credenciais: CredencialDoTotem[] }
  acessos: AcessoDeTerceiro[]
  eventos: Evento[]
  presencas: PresencaDeEvento[]
  trocas: TrocaNaPorta[]
  pessoas: ReadonlyMap<string, Prestador>
}

/**
 * O tablet da porta de uma casa, que faz o que a tela dele faz depois de saber quem está à frente. Sem rede, decide pelo que leu
 * por último e pelo que ele mesmo registrou, e manda tudo quando ela volta.
 */
export async function abrirPorta({ casa }: Vida, local: LocalDeEvento, papel: PapelDeTeste, chefe: Prestador) {
  const { servidor, banco, raiz, pagina } = casa
  const dispositivoId = `tablet-${local.id}`
  await banco.gravar(`${raiz}/dispositivos/${dispositivoId}`, { ativo: true })
  await banco.atualizar(`${raiz}/usuarios/${servidor.uids[papel]}`, {
    ...{ role: 'Dispositivo', dispositivoTipo: 'eventos', dispositivoId, eventoLocalId: local.id },
  })
  const tablet: PaginaDeTeste = await abrirPagina(servidor, papel)
  const { nuvem } = tablet
  const terceirosTotem = noServidor<Totem>('terceirosTotem', { nuvem })
  const passarComQr = noServidor<Passagem>('registrarAcessoDeTerceiro', { nuvem })
  let semRede: Copia | null = null
  let porMandar: (() => Promise<Desfecho>)[] = []

  async function ler(): Promise<Copia> {
    const desde = somarDias(diaNoFuso(Date.now()), -1)
    const daCasa = <T>(colecao: string) =>
      banco.buscar<T & { id: string }>(`${raiz}/${colecao}`, {
        filtros: [
          ['localId', '==', local.id],
          ['data', '>=', desde],
        ],
      })
    const [totem, acessos, eventos, presencas, trocas, pessoas] = await Promise.all([
      terceirosTotem({}),
      casa.ler<AcessoDeTerceiro>('terceiros_acessos'),
      daCasa<Evento>('eventos'),
      daCasa<PresencaDeEvento>('eventos_presencas'),
      daCasa<TrocaNaPorta>('eventos_trocas'),
      casa.ler<Prestador>('prestadores'),
    ])
    return { totem, acessos, eventos, presencas, trocas, pessoas: mapaPorId(pessoas) }
  }

  async function mandar(registrar: () => Promise<Desfecho>): Promise<Desfecho> {
    usarNuvem(tablet.nuvem)
    try {
      const desfecho = await registrar()
      // A porta não espera muito pelo servidor: numa máquina ocupada, o registro chega depois do cartão.
      await vi.waitUntil(() => pendenciasAtuais().every(({ motivo }) => motivo), { timeout: 60_000 })
      const [tarde] = pendenciasAtuais()
      if (tarde) dispensarPendencia(tarde.id)
      return tarde ? { recusa: tarde.motivo! } : desfecho
    } finally {
      usarNuvem(pagina.nuvem)
      await servidor.gatilhos.esperar()
    }
  }

  /** Com rede, o que o servidor disse; sem ela, o tablet mostra o cartão e guarda o registro. */
  async function registrar(fazer: () => Promise<Desfecho>, naCopia: (copia: Copia) => void): Promise<string> {
    if (!semRede) {
      const desfecho = await mandar(fazer)
      return 'recusa' in desfecho ? desfecho.recusa : ''
    }
    naCopia(semRede)
    porMandar.push(fazer)
    return ''
  }

  return {
    temRede: () => !semRede,
    async perderRede() {
      semRede ??= await ler()
    },
    async voltarRede() {
      semRede = null
      const daFila = porMandar
      porMandar = []
      const desfechos: Desfecho[] = []
      for (const fazer of daFila) desfechos.push(await mandar(fazer))
      return desfechos.flatMap(um => ('recusa' in um ? um.recusa : []))
    },

    /** Vazio, passou; senão, o que a porta respondeu. */
    async passar(acao: AcaoNaPorta, quem: Omit<Identificado, 'prestador'> & { id: string }, coordenador: Coordenador) {
      const copia = semRede ?? (await ler())
      const agora = Date.now()
      const comAsTrocas = (evento: Evento): Evento => {
        const trocas = copia.trocas.filter(({ eventoId }) => eventoId === evento.id)
        return { ...evento, escalados: [...comAsTrocasPorVir(evento, trocas)] }
      }
      const noites = noitesDaPorta(copia.eventos, agora).map(comAsTrocas)
      const prestador = copia.pessoas.get(quem.id)
      if (!noites.length) return 'nenhum evento nesta porta'
      if (!prestador) return 'rosto não reconhecido'
      const evento = noiteDaPessoa(noites, copia.presencas, acao, quem.id, agora)
      const presencas = copia.presencas.filter(({ eventoId }) => eventoId === evento.id)
      const lugar: LugarDoRegistro = { evento, casa: local, dispositivoId, posicao: null, agora }
      const identificado: Identificado = { ...quem, prestador }
      const decisao = decidirNaPorta({
        ...{ acao, pessoa: prestador, evento, presencas, cerca: null, posicao: null, agora, barraCnvVencida: true },
      })
      const entrou = (funcao: string) => (naPorta: Copia) =>
        void naPorta.presencas.push({
          ...{ id: idDaPresenca(evento.id, quem.id), eventoId: evento.id, localId: local.id, data: evento.data },
          ...{ prestadorId: quem.id, prestadorNome: prestador.nome, funcao, entradaEm: paraISO(agora), saidaEm: null },
        } as PresencaDeEvento)
      switch (decisao.decisao) {
        case 'negar':
          return decisao.frase
        case 'entrar':
          return registrar(
            () => registrarEntrada(identificado, decisao.escalado, lugar),
            entrou(decisao.escalado.funcao),
          )
        case 'sair':
          return registrar(
            () => registrarSaida(identificado, decisao.presenca, lugar),
            naPorta => {
              const { id } = decisao.presenca
              const saidaEm = paraISO(agora)
              naPorta.presencas = naPorta.presencas.map(p => (p.id === id ? { ...p, saidaEm } : p))
            },
          )
        case 'trocar': {
          const noLugarDe = coordenador(decisao.faltam, decisao.vagas)
          if (noLugarDe === null) return 'o coordenador não autorizou'
          const faltou = decisao.faltam.find(({ prestadorId }) => prestadorId === noLugarDe)
          const escolha: LugarNaEquipe = faltou ? { faltou } : { vagaAberta: noLugarDe }
          const funcao = faltou?.funcao ?? noLugarDe
          const autorizacao = {
            ...{ nome: chefe.nome, rubricaDataUrl: '', em: paraISO(agora), metodo: 'facial' as const },
            ...{ autorizadorId: chefe.id, confiancaFacial: 0.3, autorizadorPapel: null },
          }
          return registrar(
            () => registrarTroca(identificado, escolha, autorizacao, { ...lugar, barraCnvVencida: true }),
            naPorta => {
              entrou(funcao)(naPorta)
              naPorta.trocas.push({
                ...{ id: `${quem.id} ${agora}`, eventoId: evento.id, localId: local.id, data: evento.data, funcao },
                ...{ substituidoId: faltou?.prestadorId ?? null, substituidoNome: faltou?.nome ?? null, autorizacao },
                ...{ prestadorId: quem.id, prestadorNome: prestador.nome, em: paraISO(agora) },
              })
            },
          )
        }
      }
    },
    /** Quem é de um fornecedor: pelo rosto, ou pelo QR que o telefone da pessoa mostra, que precisa de rede. */
    async passarFornecedor(acao: AcaoNaPorta, pessoaId: string, qr: { eventoId: string; texto: string } | null) {
      if (qr && !semRede)
        return passarComQr({ eventoId: qr.eventoId, tipo: acao, como: { qr: qr.texto } }).then(
          () => '',
          (erro: Error) => erro.message,
        )
      const { totem, eventos, ...copia } = semRede ?? (await ler())
      const acessos = [...copia.acessos]
      const agora = Date.now()
      const noites = noitesDaPorta(eventos, agora)
      const porAcabar = noites.filter(noite => agora < fimPrevistoDoEvento(noite)!).map(({ id }) => id)
      const credencial = credencialDeAgora(
        totem.credenciais.filter(um => um.pessoaId === pessoaId),
        acessos,
        noites.map(({ id }) => id),
        acao === 'entrada' ? porAcabar : undefined,
      )
      if (!credencial) return 'rosto não reconhecido'
      const aparelho = { dispositivoId: totem.dispositivoId, nome: totem.totemNome }
      const recusa = recusaDaPassagem(credencial, acessos, acao)
      if (recusa) return recusa
      return registrar(
        () => registrarAcessoDeFornecedor(credencial, acao, { totem: aparelho, acessos, agora }),
        naPorta =>
          naPorta.acessos.push({
            ...{ id: `${pessoaId} ${agora}`, tipo: acao, em: paraISO(agora), aparelho: '', dispositivoId },
            ...credencial,
          }),
      )
    },
    fechar: () => tablet.fechar(),
  }
}
export type Porta = Awaited<ReturnType<typeof abrirPorta>>
