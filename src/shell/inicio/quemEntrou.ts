import { bancoDeDados, documentoPorCaminho, lerDocumento, ouvir } from '@nuvem/cliente/banco'
import { autenticacao } from '@nuvem/cliente/contas'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import type { ReferenciaDoDocumento } from '@nuvem/cliente/referencias'
import type { Claims, Usuario } from '@nuvem/cliente/sessao'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { AMBIENTE_DO_CONTADOR, AMBIENTE_PADRAO } from '@/sessao/ajustes'
import { ligarAmbiente } from '@/sessao/ambiente'
import { ligarAtor } from '@/sessao/atual'
import { type Ator, DOCUMENTO_DOS_PADROES, lerConta, montarAtor } from '@/sessao/permissoes/ator'
import { definirPadroesDoAmbiente } from '@/sessao/permissoes/decidir'
import { idsDosGrupos, papelDoPerfil } from '@/sessao/permissoes/perfil'
import { informarLugarDoSuporte } from '@/sessao/permissoes/suporte'
import type { Ambiente, Grupo, PerfilDeUsuario, PessoaDoPortal } from '@/sessao/tipos'
import { type ResultadoDaResolucao, resolverTipoEAmbiente } from './resolver'
import { ambienteDoSuporte, escolhaDoContador } from './suporte'

export interface QuemEntrou {
  usuario: Usuario
  claims: Claims
  ator: Ator
  orgMeta: Ambiente | null
}

/** `undefined` enquanto não se sabe; `null` quando não há ninguém. */
export type Entrada = QuemEntrou | null | undefined

const ESPERA_PARA_INSISTIR_MS = 3_000

/**
 * Ouve um documento do ambiente até saber dele. Um documento que não se pôde ler não é um documento que não existe:
 * insiste, para nunca concluir com direitos mais largos.
 */
function saberDe<T extends object>(
  ref: ReferenciaDoDocumento,
  aoSaber: (dados: T | null) => void,
  recusadoEhAusente = () => true,
): () => void {
  let parar = () => {}
  let relogio: ReturnType<typeof setTimeout> | undefined
  let sabido: T | null | undefined
  let ouvindo = true
  const saber = (dados: T | null) => {
    if (dados === sabido) return
    sabido = dados
    aoSaber(dados && { ...dados, id: ref.id })
  }
  // Sem sinal, "não existe" só vale se foi o servidor que disse antes; sem resposta guardada, a leitura da cópia falha.
  const procurarNaCopia = () =>
    lerDocumento(ref, { de: 'copia' }).then(
      () => ouvindo && sabido === undefined && saber(null),
      () => {},
    )
  const tentar = () => {
    parar = ouvir(
      ref,
      { incluirEstado: true },
      {
        next: retrato => {
          if (retrato.exists() || !retrato.daCopia) saber(retrato.data<T>() ?? null)
          else void procurarNaCopia()
        },
        error: erro => {
          if ('code' in erro && erro.code === 'permission-denied' && recusadoEhAusente()) saber(null)
          else relogio = setTimeout(tentar, ESPERA_PARA_INSISTIR_MS)
        },
      },
    )
  }
  tentar()
  return () => {
    ouvindo = false
    clearTimeout(relogio)
    parar()
  }
}

/** O endereço que a pessoa provou ser dela; vazio para os outros. */
const emailProvado = ({ email, emailVerificado }: Usuario): string => (emailVerificado && email) || ''

const resolverLugar = (usuario: Usuario, claims: Claims): ResultadoDaResolucao =>
  resolverTipoEAmbiente({
    anonimo: usuario.isAnonymous,
    claims,
    email: emailProvado(usuario),
    override: ambienteDoSuporte(),
    ambientePadrao: AMBIENTE_PADRAO,
    escolhaDoContador: escolhaDoContador(),
  })

export const caminhoDoPerfil = (uid: string): ReferenciaDoDocumento => docDoAmbiente('usuarios', uid)

/** Junta, de uma conta num ambiente, o que decide o que ela pode, e avisa a cada mudança. */
function acompanharPessoa(
  usuario: Usuario,
  claims: Claims,
  { orgResolvida: orgId, superAdmin }: ResultadoDaResolucao,
  aoMudar: (quem: QuemEntrou) => void,
  recomecar: () => void,
): () => void {
  const { isAnonymous: anonima, uid } = usuario
  const conta = lerConta({ uid, email: emailProvado(usuario) || null, anonima, marcas: claims, daEquipe: superAdmin })

  let perfil: PerfilDeUsuario | null | undefined
  let orgMeta: Ambiente | null | undefined
  let padroes: Readonly<Record<string, unknown>> | null | undefined
  const doPortal = conta.tipo === 'portal' ? conta.funcionarioId : null
  let noPortal: PessoaDoPortal | null | undefined = doPortal ? undefined : null
  const grupos = new Map<string, { dados?: Grupo | null; parar: () => void }>()

  const seguirGrupos = () => {
    const ids = new Set(idsDosGrupos(perfil))
    for (const [id, grupo] of grupos)
      if (!ids.has(id)) {
        grupo.parar()
        grupos.delete(id)
      }
    for (const id of ids) {
      if (grupos.has(id)) continue
      const grupo: { dados?: Grupo | null; parar: () => void } = { parar: () => {} }
      grupos.set(id, grupo)
      grupo.parar = saberDe<Grupo>(
        docDoAmbiente('grupos', id),
        dados => {
          grupo.dados = dados
          contar()
        },
        // Só a quem está bloqueado o servidor recusa os próprios grupos.
        () => papelDoPerfil(perfil) === null,
      )
    }
  }

  const contar = () => {
    const lidos = [...grupos.values()].map(g => g.dados)
    if (perfil === undefined || orgMeta === undefined || padroes === undefined || lidos.includes(undefined)) return
    if (noPortal === undefined) return
    const ator = montarAtor({
      conta,
      orgId,
      perfil,
      grupos: lidos.filter(g => !!g),
      padroesDasAcoes: padroes,
      noPortal,
    })
    definirPadroesDoAmbiente(padroes)
    if (conta.tipo === 'pessoa' && ator.role === null && !ator.isSuperAdmin)
      void nuvemAtual().esquecerOQueNaoEstaAberto()
    aoMudar({ usuario, claims, ator, orgMeta })
  }

  // O que valia no ambiente anterior não decide nada neste.
  definirPadroesDoAmbiente(null)
  informarLugarDoSuporte(superAdmin ? ambienteDoSuporte() : null, orgId)
  ligarAmbiente(orgId)

  // Enquanto o contador não escolhe um cliente não há o que ler, e o servidor recusaria.
  if (conta.tipo === 'contador' && orgId === AMBIENTE_DO_CONTADOR) {
    perfil = orgMeta = padroes = null
    contar()
    return () => {}
  }

  const paradas = [
    saberDe<PerfilDeUsuario>(caminhoDoPerfil(uid), dados => {
      // O que o servidor recusou a quem estava bloqueado, ou noutro papel, só se sabe pedindo de novo.
      if (perfil !== undefined && papelDoPerfil(dados) !== papelDoPerfil(perfil)) return recomecar()
      perfil = dados
      seguirGrupos()
      contar()
    }),
    saberDe<Ambiente>(documentoPorCaminho(bancoDeDados, 'orgs', orgId), dados => {
      orgMeta = dados
      contar()
    }),
    saberDe<Record<string, unknown>>(documentoPorCaminho(bancoDeDados, 'orgs', orgId, DOCUMENTO_DOS_PADROES), dados => {
      padroes = dados
      contar()
    }),
  ]
  if (doPortal)
    paradas.push(
      saberDe<PessoaDoPortal>(docDoAmbiente('portal_pessoas', doPortal), dados => {
        // Ligado de novo, passa a ler o que lhe era recusado.
        if (noPortal !== undefined && noPortal?.ativo !== dados?.ativo) return recomecar()
        noPortal = dados
        contar()
      }),
    )
  return () => {
    for (const parar of paradas) parar()
    for (const { parar } of grupos.values()) parar()
  }
}

/** Acompanha a conta desta página. Só a resolução mais nova conta: a resposta atrasada de uma anterior se perde. */
export function acompanharQuemEntrou(aoMudar: (entrada: Entrada) => void): {
  recomecar: () => void
  parar: () => void
} {
  let vez = 0
  let uidAvisado: string | null = null
  let soltar = () => {}

  const resolver = async (usuario: Usuario | null) => {
    const minha = ++vez
    soltar()
    soltar = () => {}
    const outraPessoa = usuario?.uid !== uidAvisado
    uidAvisado = usuario?.uid ?? null
    if (!usuario) {
      ligarAtor(null)
      aoMudar(null)
      return
    }
    // A mesma pessoa com o e-mail confirmado, por exemplo, continua na tela em que está.
    if (outraPessoa) aoMudar(undefined)
    let claims: Claims
    try {
      claims = await usuario.claims()
    } catch (erro) {
      // A sessão que o servidor encerrou avisa por si, logo em seguida.
      console.warn('[sessão] não consegui ler a conta', erro)
      if (minha === vez) setTimeout(() => minha === vez && void resolver(usuario), ESPERA_PARA_INSISTIR_MS)
      return
    }
    if (minha !== vez) return
    const lugar = resolverLugar(usuario, claims)
    // Antes de ler qualquer coisa dele: no canal do ambiente anterior, este seria recusado.
    await nuvemAtual().escolherAmbiente(lugar.orgResolvida === claims.orgId ? undefined : lugar.orgResolvida)
    if (minha !== vez) return
    soltar = acompanharPessoa(
      usuario,
      claims,
      lugar,
      quem => {
        if (minha !== vez) return
        ligarAtor(quem.ator)
        aoMudar(quem)
      },
      () => minha === vez && void resolver(usuario),
    )
  }

  const parar = autenticacao().aoMudar(usuario => void resolver(usuario))
  return {
    recomecar: () => {
      aoMudar(undefined)
      void resolver(autenticacao().usuario)
    },
    parar: () => {
      vez++
      parar()
      soltar()
    },
  }
}
