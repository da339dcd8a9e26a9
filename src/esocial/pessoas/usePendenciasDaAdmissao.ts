/*
 * Provides a function that tells, for a given person, what would hold back their admission in
 * eSocial. The hook reads the parameters, the union rule, schedules and posts, and indexes them
 * once; conferir then combines the record's own pendencies with those of the event. Its result
 * also says how the person is classified and whether the admission is ready.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useReguaSindical } from '@/beneficios/useReguaSindical'
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { enquadramentoDaPessoa } from '../admissao/categoria'
import { diaDaChegada } from '../admissao/contrato'
import { pendenciasDaAdmissao, pendenciasDaAdmissaoNoEsocial } from '../admissao/pendenciasDaAdmissao'
import { postoNoDiaDoEvento, sindicatoPelaRegua } from '../admissao/sindicatoPelaRegua'
import { juntarPendencias } from '../central/pendencias'
import { localDaCorrecao } from '../montagem/local'

/** O que seguraria a admissão de cada pessoa da empresa; com `funcionarioId`, só se leem as lotações dela. */
export function usePendenciasDaAdmissao(empresa: Empresa | null, ambiente: AmbienteDoEsocial, funcionarioId?: string) {
  const { config, carregando: lendo, erro } = useParametrosDP()
  const { regua, carregando } = useReguaSindical(config)
  // Without funcionarioId no filter is passed, so the schedules are not narrowed to one person.
  const escalas = useCollection('escalas', ...(funcionarioId ? [onde('funcionarioId', '==', funcionarioId)] : []))
  const postos = useCollection('postos')
  // The indexes and the function are rebuilt only when one of the listed inputs changes, so
  // checking many people does not regroup the schedules each time. A new input used inside must
  // join the dependencies, or conferir would keep its old value.
  const conferir = useMemo(() => {
    const porPessoa = agruparPor(escalas.data, l => l.funcionarioId)
    const postosPorId = mapaPorId(postos.data)
    return (ficha: Funcionario) => {
      const lotacoes = porPessoa.get(ficha.id) ?? []
      // The day of arrival decides both the post and the union; today stands in when the record
      // gives none.
      const dia = diaDaChegada(ficha) ?? hoje()
      const naRegua = {
        config,
        regua,
        pessoa: ficha,
        posto: postosPorId.get(postoNoDiaDoEvento(ficha, lotacoes, dia) ?? '') ?? null,
      }
      // The union is found beforehand because the event's pendencies take it as part of the
      // cadastro.
      const sindicato = sindicatoPelaRegua(naRegua, dia)
      const cadastro = { empresa, ambiente, lotacoes, cargos: config.cargos, sindicatoPelaRegua: sindicato }
      const doEvento = pendenciasDaAdmissaoNoEsocial(ficha, cadastro)
      const daFicha = pendenciasDaAdmissao(ficha, config.cargos).pendencias
      const pendencias = juntarPendencias(daFicha, doEvento, localDaCorrecao.ficha(ficha.id))
      const { enq, pelaLotacao } = enquadramentoDaPessoa(ficha, lotacoes)
      // Pendencies do not all block: an S-2200 with two of them, neither marked 'impede', is still
      // ready, while one 'impede' is enough to stop it. Another event type is never ready here.
      return {
        enq,
        pelaLotacao,
        pendencias,
        pronto: enq.evento === 'S-2200' && pendencias.every(uma => uma.gravidade !== 'impede'),
      }
    }
  }, [escalas.data, postos.data, config, regua, empresa, ambiente])
  // conferir can be called while carregando is true, but then works on whatever has been read so
  // far. The parameters' error is wrapped in an Error to match the collections' own.
  return {
    conferir,
    carregando: escalas.carregando || postos.carregando || lendo || carregando,
    erro: escalas.erro ?? postos.erro ?? (erro ? new Error(erro) : null),
  }
}
