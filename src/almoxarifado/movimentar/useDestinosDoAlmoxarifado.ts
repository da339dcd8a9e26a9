/*
 * Joins the team roster, the schedules and the places into two lists sorted by name, people and
 * sites, and offers functions that turn an id into the recipient of a document. The raw readings
 * sit in one hook, which DestinosNoAparelho also calls, so what is loaded early is what the form
 * will read. Each list is memoized by its own sources, and the returned object changes just when a
 * list, the loading flag or the error does.
 */
import { useMemo } from 'react'
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { trabalhaSoPorDiaria } from '@/cadastro/vinculo'
import { useHoje } from '@/data/calendario/useHoje'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { lotacaoPrincipalDasPessoas } from '@/escalas/jornada/lotacao'
import { useLugaresDoAlmox } from '../dados/useLugaresDoAlmox'
import { pessoaComoDestino, postoComoDestino } from '../saldos/destinos'
import type { DestinoDoAlmoxarifado } from '../tiposDoMaterial'

/**
 * One person flattened for the form: the site and client fields come from the main assignment, and
 * are null when there is none.
 */
export interface PessoaDoDestino {
  id: string
  nome: string
  matricula: string | null
  cargo: string | null
  postoId: string | null
  postoNome: string | null
  clienteNome: string | null
  freelancer: boolean
  desligado: boolean
  empresaId: string | null
}

/**
 * Inactive sites are in the list too, marked by ativo, so whoever shows them has to choose.
 */
export interface PostoDoDestino {
  id: string
  nome: string
  clienteId: string | null
  clienteNome: string | null
  ativo: boolean
}

/**
 * An unknown id never throws: ehFreelancer answers false, and the two recipient functions answer
 * null.
 */
export interface DestinosDoAlmoxarifado {
  pessoas: readonly PessoaDoDestino[]
  postos: readonly PostoDoDestino[]
  pessoaPorId: ReadonlyMap<string, PessoaDoDestino>
  postoPorId: ReadonlyMap<string, PostoDoDestino>
  ehFreelancer: (funcionarioId: string) => boolean
  destinoDaPessoa: (funcionarioId: string) => DestinoDoAlmoxarifado | null
  destinoDoPosto: (postoId: string) => DestinoDoAlmoxarifado | null
  carregando: boolean
  erroDasPessoas: string | null
}

/**
 * A reading added here reaches both the form and the early loading.
 */
const useLeiturasDosDestinos = () => ({
  quadro: useQuadroDaEquipe(),
  escalas: useCollection('escalas').data,
  lugares: useLugaresDoAlmox(),
})

/** O sinal pode cair antes de alguém abrir o formulário: o que ele vai ler já está no aparelho. */
export function DestinosNoAparelho(): null {
  // Called for the reading itself; the result is dropped and nothing is drawn.
  useLeiturasDosDestinos()
  // Read on top of the shared ones; useDestinosDoAlmoxarifado doesn't use it.
  useDoc('config', 'patrimonio')
  return null
}

/** As pessoas e os postos a quem se entrega material, por nome. */
export function useDestinosDoAlmoxarifado(): DestinosDoAlmoxarifado {
  const { quadro, escalas, lugares } = useLeiturasDosDestinos()
  const { postos: registros, clientes, clientePorId } = lugares
  const dia = useHoje()

  const pessoas = useMemo(() => {
    // Worked out once for all people, then looked up by id inside the map.
    const lotacoes = lotacaoPrincipalDasPessoas({ escalas, postos: registros, clientes })
    // Grouping first avoids going through every schedule again for each person. Someone with none
    // gets an empty list below.
    const escalasDe = agruparPor(escalas, ({ funcionarioId }) => funcionarioId)
    // Records with a blank name are left out. People no longer active stay, with desligado true.
    // The || null on matricula and cargo turns an empty text into null as well.
    return quadro.data
      .filter(({ nome }) => nome?.trim())
      .map((ficha): PessoaDoDestino => {
        const lotacao = lotacoes.get(ficha.id)
        return {
          id: ficha.id,
          nome: ficha.nome,
          matricula: ficha.matricula || null,
          cargo: ficha.cargo || null,
          postoId: lotacao?.postoId ?? null,
          postoNome: lotacao?.postoNome ?? null,
          clienteNome: lotacao?.clienteNome ?? null,
          freelancer: trabalhaSoPorDiaria(ficha, escalasDe.get(ficha.id) ?? []),
          desligado: !estaAtivaEm(ficha),
          empresaId: empresaNoDia(ficha, dia) || null,
        }
      })
      .sort((a, b) => compararTexto(a.nome, b.nome))
  }, [quadro.data, escalas, registros, clientes, dia])

  // Unlike people, a site without a name is kept, under 'Posto sem nome'. map creates a new array,
  // so the sort in place doesn't reorder registros.
  const postos = useMemo(
    () =>
      registros
        .map(
          (posto): PostoDoDestino => ({
            id: posto.id,
            nome: posto.nome?.trim() || 'Posto sem nome',
            clienteId: posto.clienteId || null,
            clienteNome: clientePorId.get(posto.clienteId)?.nome ?? null,
            ativo: postoAtivo(posto),
          }),
        )
        .sort((a, b) => compararTexto(a.nome, b.nome)),
    [registros, clientePorId],
  )

  // The loading flag and the error come from the roster alone, not from schedules or places.
  const carregando = quadro.carregando
  const erroDasPessoas = quadro.erro?.message ?? null
  return useMemo(() => {
    const pessoaPorId = mapaPorId(pessoas)
    const postoPorId = mapaPorId(postos)
    return {
      pessoas,
      postos,
      pessoaPorId,
      postoPorId,
      ehFreelancer: id => pessoaPorId.get(id)?.freelancer ?? false,
      // Looks in the map of people, so someone left out for a blank name also gives null.
      destinoDaPessoa(id) {
        const pessoa = pessoaPorId.get(id)
        if (!pessoa) return null
        const { matricula, empresaId, postoId } = pessoa
        // The list marks absence with null, but here matricula and empresaId go on as undefined.
        const campos = { ...pessoa, matricula: matricula ?? undefined, empresaId: empresaId ?? undefined }
        // The person's own site goes along with the recipient; without a postoId, null is passed
        // instead.
        return pessoaComoDestino(campos, postoId ? registroDoPosto(postoPorId.get(postoId)) : null)
      },
      destinoDoPosto(id) {
        const posto = postoPorId.get(id)
        // The assertion holds because registroDoPosto gives a falsy result just for a falsy
        // argument, and posto was tested before.
        return posto ? postoComoDestino(registroDoPosto(posto)!, { nome: posto.clienteNome ?? '' }) : null
      },
      carregando,
      erroDasPessoas,
    }
  }, [pessoas, postos, carregando, erroDasPessoas])
}

/**
 * Declared below the hook that uses it, which works because it is called only after the module has
 * loaded. Turns a null clienteId back into an empty text and lets undefined through.
 */
const registroDoPosto = (posto: PostoDoDestino | undefined) => posto && { ...posto, clienteId: posto.clienteId ?? '' }
