import { type ReactNode, useMemo, useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { ComPassado } from '@/data/passado/passado'
import { useAuth } from '@/sessao/contexto'
import { ContextoDaEmpresa, type EmpresaDoCabecalho, type FiltroDeEmpresa, useEmpresa } from '@/sessao/empresa'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { empresasOferecidas } from './empresasOferecidas'
import { montarPertenceEmpresa } from './pertence'

const CHAVE = 'tarvo.empresa'
const TODAS = ''
const SEM_LIMITE: readonly string[] = []

function lerEscolha(): string {
  try {
    return sessionStorage.getItem(CHAVE) ?? TODAS
  } catch {
    return TODAS
  }
}

function guardarEscolha(empresaId: string): void {
  try {
    sessionStorage.setItem(CHAVE, empresaId)
  } catch {
    // Sem onde guardar, a escolha vale enquanto a página estiver aberta.
  }
}

/** Havendo uma só a trabalhar, ninguém tem de a escolher: o que nascesse sem empresa não contaria em nenhuma. */
function ondeSeEscreve(visiveis: readonly EmpresaDoCabecalho[], empresaSelecionada: string) {
  const ativas = visiveis.filter(({ ativo }) => ativo !== false)
  const unica = ativas.length === 1 ? ativas[0] : undefined
  const empresaDoQueComeca = (ativas.find(({ id }) => id === empresaSelecionada) ?? unica)?.id ?? ''
  return { empresaDoQueComeca, empresaDoQueSeLanca: empresaSelecionada || empresaDoQueComeca }
}

/** Guarda a empresa escolhida no cabeçalho, que recorta as listas do escritório inteiro. */
export function EmpresaProvider({ children }: { children: ReactNode }) {
  const { role, isSuperAdmin, permissoes } = useAuth()
  // A equipe da plataforma não tem papel no ambiente que atende: lá trabalha como um Admin.
  const papel: string = role ?? (isSuperAdmin ? 'Admin' : '')
  const usaFiltroDeEmpresa = (papeisDaEquipe as readonly string[]).includes(papel)
  const { data: empresas, carregando } = useCollection<EmpresaDoCabecalho & ComPassado>(
    usaFiltroDeEmpresa ? 'empresas' : semColecao,
  )
  const permitidas = permissoes?.empresasPermitidas ?? SEM_LIMITE
  const [guardada, setGuardada] = useState(lerEscolha)

  const empresasVisiveis = useMemo(
    () => empresasOferecidas(empresas.filter(({ id }) => permitidas.length === 0 || permitidas.includes(id))),
    [empresas, permitidas],
  )
  const haEmpresas = empresas.length > 0
  // Enquanto as empresas não chegam, quem só vê algumas já não recebe as outras.
  const conhecidas = useMemo(
    () => (haEmpresas ? empresasVisiveis.map(e => e.id) : permitidas),
    [haEmpresas, empresasVisiveis, permitidas],
  )
  const limitada = permitidas.length > 0
  const sabeQuais = haEmpresas || (limitada && carregando)
  // A que falta nas que se conhecem continua guardada: a cópia do aparelho pode ser de antes dela.
  const escolhida = !sabeQuais || conhecidas.includes(guardada) ? guardada : TODAS
  // A que é escolhida por ser a única não se guarda: quando houver outra, ninguém pediu para a esconder.
  const empresaSelecionada = sabeQuais && conhecidas.length === 1 ? conhecidas[0]! : escolhida
  // Para quem vê todas, "todas" inclui as desativadas: o passado delas não some das listas.
  const filtrando = limitada ? haEmpresas || carregando : haEmpresas && empresaSelecionada !== TODAS

  const filtro = useMemo<FiltroDeEmpresa>(
    () => ({
      empresasVisiveis,
      empresaSelecionada,
      setEmpresaSelecionada: empresaId => {
        guardarEscolha(empresaId)
        setGuardada(empresaId)
      },
      ...ondeSeEscreve(empresasVisiveis, empresaSelecionada),
      podeVerTodas: empresasVisiveis.length > 1,
      pertenceEmpresa: montarPertenceEmpresa(usaFiltroDeEmpresa, filtrando, empresaSelecionada, new Set(conhecidas)),
      usaFiltroDeEmpresa,
      haEmpresas,
      carregando: carregando && !haEmpresas,
    }),
    [haEmpresas, carregando, filtrando, conhecidas, empresasVisiveis, empresaSelecionada, usaFiltroDeEmpresa],
  )

  return <ContextoDaEmpresa value={filtro}>{children}</ContextoDaEmpresa>
}

const naoMuda = () => {}

/** Prende tudo o que está dentro a uma empresa, diga o que disser o cabeçalho. */
export function EmpresaFixa({ empresaId, children }: { empresaId: string; children: ReactNode }) {
  const emVolta = useEmpresa()
  const filtro = useMemo<FiltroDeEmpresa>(() => {
    const { usaFiltroDeEmpresa, haEmpresas, empresasVisiveis } = emVolta
    const ids = new Set(empresasVisiveis.map(e => e.id))
    const pedida = empresaId.trim()
    const alheia = pedida !== '' && usaFiltroDeEmpresa && haEmpresas && !ids.has(pedida)
    const unica = empresasVisiveis.length === 1 ? empresasVisiveis[0]!.id : TODAS
    const empresaSelecionada = pedida || unica
    return {
      ...emVolta,
      empresaSelecionada,
      setEmpresaSelecionada: naoMuda,
      ...ondeSeEscreve(empresasVisiveis, empresaSelecionada),
      pertenceEmpresa: alheia
        ? () => false
        : montarPertenceEmpresa(usaFiltroDeEmpresa, haEmpresas, empresaSelecionada, ids),
    }
  }, [emVolta, empresaId])
  return <ContextoDaEmpresa value={filtro}>{children}</ContextoDaEmpresa>
}
