/*
 * Gathers a few counts, dates and flags about one client for the platform's console. Four
 * independent reads run in parallel, and their partial answers are merged over a base where every
 * fact is unknown. One failing read therefore costs only its own facts.
 */
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Empresa } from '@/cadastro/tipos'
import { umId } from '@/data/servidor/umId'
import { conferirQuemAtende } from '@/plataforma/servidor/equipeNoCliente'
import { papeis } from '@/sessao/permissoes/papeis'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import type { FatosDoCliente } from '../checklist'
import { administradoresDoCliente } from './administradores'

const DE_GENTE = papeis.filter(papel => papel !== 'Dispositivo')

/** Se quem administra o cliente tem conta, e quando entrou pela última vez. */
async function acessoDosAdministradores(meios: Contexto, orgId: string) {
  const administradores = await administradoresDoCliente(meios, orgId)
  // Administrators who never signed in have null here and vanish from the list. ISO dates in UTC
  // sort as text in time order, so the last one is the most recent.
  const entraram = administradores.flatMap(({ entrouEm }) => entrouEm ?? [])
  return { adminSemConta: administradores.length === 0, adminEntrouEm: entraram.sort().at(-1) ?? '' }
}

async function empresasDoCliente({ banco }: Contexto, orgId: string) {
  const todas = await banco.buscar<Empresa>(`orgs/${orgId}/empresas`)
  const ativas = todas.filter(({ ativo }) => ativo !== false)
  // With three active companies, one of them with a blank CNPJ, this gives 3 and 1. A company
  // without the ativo field counts as active.
  return { empresas: ativas.length, empresasSemCnpj: ativas.filter(({ cnpj }) => !cnpj?.trim()).length }
}

async function marcaDoCliente({ banco }: Contexto, orgId: string) {
  const identidade = await banco.ler<Partial<IdentidadeVisual>>(`orgs/${orgId}/config/layout`)
  return { temMarca: !!identidade?.logoDataUrl }
}

const pessoasDoCliente = async ({ banco }: Contexto, orgId: string) => ({
  usuarios: await banco.contar(`orgs/${orgId}/usuarios`, {
    filtros: [
      ['role', 'in', DE_GENTE],
      ['ativo', '==', true],
    ],
  }),
})

/**
 * Null means the fact could not be read, which differs from zero or false.
 */
const NAO_SE_SABE: FatosDoCliente = {
  adminSemConta: null,
  adminEntrouEm: null,
  empresas: null,
  empresasSemCnpj: null,
  temMarca: null,
  usuarios: null,
}

/** O que o console precisa saber de um cliente sem entrar nele: números e datas, nada dos registros. */
export default funcao({
  entrada: z.object({ orgId: umId }),
  quem: ({ isSuperAdmin }) => isSuperAdmin,
  async executar({ orgId }, contexto): Promise<FatosDoCliente> {
    // Runs outside the catch below, so a refusal ends the whole call instead of turning into
    // unknown facts.
    conferirQuemAtende(contexto.ator, orgId)
    const lidos = await Promise.all(
      [acessoDosAdministradores, empresasDoCliente, marcaDoCliente, pessoasDoCliente].map(ler =>
        ler(contexto, orgId).catch(erro => {
          contexto.registro.error({ erro }, `[clientes] um fato de ${orgId} não foi lido`)
          return {}
        }),
      ),
    )
    return Object.assign({}, NAO_SE_SABE, ...lidos)
  },
})
