import { bancoDeDados, documentoPorCaminho, idDoDocumento, lerConsulta, lerDocumento, onde } from '@nuvem/cliente/banco'
import type { ContaGuardada, LugarDaConta } from '@nuvem/cliente/disco'
import type { ReferenciaDoDocumento } from '@nuvem/cliente/referencias'
import { useEffect, useState } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { comoRegistro, origemDoRegistro } from '@/data/leituras/ganchos'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { type Ator, DOCUMENTO_DOS_PADROES, montarAtor } from '@/sessao/permissoes/ator'
import { idsDosGrupos } from '@/sessao/permissoes/perfil'
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'
import { caminhoDoPerfil } from '@/shell/inicio/quemEntrou'
import { versaoDaPagina } from '@/shell/sessao/versao'
import { type LinhaDaPrevia, linhasDaPrevia } from './lista/linhasDaPrevia'
import { nucleoDeQuemEntrou } from './nucleoDeQuemEntrou'
import type { Previa } from './tipos'

/** Enchem a tela. */
const PRIMEIRAS = 25

export const lugarDasPrimeiras = ({ ambiente, nome }: LugarDaConta): LugarDaConta => ({
  ambiente,
  nome: `${nome}, primeiras`,
})

function origemEmTexto(ficha: object | undefined): string | null {
  const origem = ficha && origemDoRegistro(ficha)
  return origem ? `${origem.versao} ${origem.acesso}` : null
}

/** Quem vê menos do que via, ou tem outra versão do programa, não aproveita nenhuma. */
function paraQuem({ perfil: _, nome: __, email: ___, ...direitos }: Ator): string {
  return JSON.stringify([versaoDaPagina(), direitos])
}

/** As primeiras linhas da lista, como se guardam no aparelho. */
export function primeirasLinhas(previa: Previa, ator: Ator): ContaGuardada {
  const fichas = mapaPorId(previa.contexto.registros.funcionarios)
  const partes = linhasDaPrevia(previa)
    .linhas.slice(0, PRIMEIRAS)
    .flatMap(linha => {
      const daFicha = origemEmTexto(fichas.get(linha.func.id))
      return daFicha ? [{ id: linha.func.id, dados: { daFicha, linha } }] : []
    })
  return { feitaDe: paraQuem(ator), partes }
}

async function doServidor<T extends object>(documento: ReferenciaDoDocumento): Promise<(T & { id: string }) | null> {
  const dados = (await lerDocumento(documento, { de: 'servidor' })).data<T>()
  return dados ? { ...dados, id: documento.id } : null
}

/** A página abre com os direitos que o aparelho lembra: os de agora, só o servidor diz. */
async function comOsDireitosDeAgora(ator: Ator): Promise<Ator> {
  const { uid, orgId } = ator
  const [perfil, padroesDasAcoes] = await Promise.all([
    doServidor<PerfilDeUsuario>(caminhoDoPerfil(uid)),
    doServidor<Record<string, unknown>>(documentoPorCaminho(bancoDeDados, 'orgs', orgId, DOCUMENTO_DOS_PADROES)),
  ])
  const grupos = await Promise.all(idsDosGrupos(perfil).map(id => doServidor<Grupo>(docDoAmbiente('grupos', id))))
  return montarAtor({ conta: ator, orgId, perfil, grupos: grupos.filter(grupo => !!grupo), padroesDasAcoes })
}

/** Só as de quem o servidor acaba de mostrar a ficha, igual à de então. */
export async function lerPrimeiras(lugar: LugarDaConta, ator: Ator): Promise<LinhaDaPrevia[]> {
  const direitosDeAgora = comOsDireitosDeAgora(ator)
  // Perguntados enquanto o aparelho lê: se não houver o que mostrar, a falha deles não é de ninguém.
  direitosDeAgora.catch(() => {})
  const guardada = await nucleoDeQuemEntrou()?.lerConta(lugar)
  if (!guardada?.partes.length || guardada.feitaDe !== paraQuem(ator)) return []
  const ids = guardada.partes.map(({ id }) => id)
  const suas = consultaDaPessoa(ator, 'funcionarios', onde(idDoDocumento(), 'in', ids))
  const [{ docs }, deAgora] = await Promise.all([lerConsulta(suas, { de: 'servidor' }), direitosDeAgora])
  if (guardada.feitaDe !== paraQuem(deAgora)) return []
  const fichas = mapaPorId(docs.map(comoRegistro))
  return guardada.partes.flatMap(({ id, dados }) =>
    dados.daFicha === origemEmTexto(fichas.get(id)) ? [dados.linha as LinhaDaPrevia] : [],
  )
}

const NENHUMA: readonly never[] = []

/** O que a lista mostrava da última vez, para ver enquanto chegam os registros do mês. */
export function usePrimeirasDeAntes({ ambiente, nome }: LugarDaConta) {
  const { ator } = useAuth()
  const [lidas, setLidas] = useState<{ ator: Ator; nome: string; linhas: readonly LinhaDaPrevia[] } | null>(null)
  useEffect(() => {
    if (!ator) return
    let vale = true
    lerPrimeiras(lugarDasPrimeiras({ ambiente, nome }), ator)
      // Sem elas, espera-se pelas de agora.
      .catch(() => NENHUMA)
      .then(linhas => vale && setLidas({ ator, nome, linhas }))
    return () => {
      vale = false
    }
  }, [ator, ambiente, nome])
  const achadas = lidas?.ator === ator && lidas?.nome === nome ? lidas : null
  return { linhas: achadas?.linhas ?? NENHUMA, procuradas: !!achadas }
}
