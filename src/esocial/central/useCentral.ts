/*
 * Prepares the state shared by the tabs of the eSocial screen: the company and month in view, the
 * open events, the actions and the event being shown. The address supplies the initial choices,
 * and local state keeps them when the address stops mentioning them. Four collection reads must
 * finish before a company is picked, and central stays undefined until then. Changes of company or
 * tab are written back to the address by replacement, which leaves the open event in place.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { useLocation, useNavigationType } from 'react-router'
import { type AmbienteDoEsocial, ambienteDoEsocial, type ConfigDoEsocial } from '@/cadastro/esocial/ambiente'
import { cuidaDoEsocial } from '@/cadastro/esocial/direitos'
import { SITUACOES_EM_ABERTO } from '@/cadastro/esocial/situacoes'
import type { Empresa } from '@/cadastro/tipos'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { useAcoesDoEsocial } from '../confirmacao/useAcoesDoEsocial'
import { useConsultaComRetentativa } from '../confirmacao/useConsultaComRetentativa'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import type { EventoPorGerar } from '../porGerar'
import type { EventoEsocial } from '../tipos'

export interface Central extends Pick<ReturnType<typeof useAcoesDoEsocial>, 'pedir' | 'confirmar'> {
  empresa: Empresa
  empresas: Empresa[]
  ambiente: AmbienteDoEsocial
  ambienteDe: (empresaId: string) => AmbienteDoEsocial
  nomeDaEmpresa: (empresaId: string) => string
  competencia: Mes
  escolher: (empresaId: string, competencia?: Mes) => void
  /** Os eventos em aberto da empresa, de qualquer mês e ambiente. */
  abertos: EventoEsocial[]
  abertosDeTodas: EventoEsocial[]
  /** O que o servidor já devia ter deixado em rascunho, e a que faltam dados. */
  porGerar: EventoPorGerar[]
  situacao: ReturnType<typeof useConsultaComRetentativa>
  podeAgir: boolean
  abrirEvento: (evento: Pick<EventoEsocial, 'id'>) => void
  abrirAba: (aba: string, parametros?: Record<string, string>) => void
}

export interface PropsDaAba {
  central: Central
}

/** Fica com a última escolha: os atalhos de correção trocam o endereço sem dizer a empresa. */
function useEscolha(pedida: string | null | undefined) {
  // Keeps the requested value next to the chosen one, so that a change in the request can be told
  // apart from a choice made on screen.
  const [estado, setEstado] = useState({ pedida, valor: pedida })
  // Setting state during render makes React repeat the render at once, and storing pedida makes
  // the condition false the second time. If pedida goes from 'A' to null, the value stays 'A'; if
  // it then becomes 'B', the value follows.
  if (estado.pedida !== pedida) setEstado({ pedida, valor: pedida || estado.valor })
  // The setter leaves pedida as it was, so a choice made on screen holds until the address asks
  // for something different.
  return [estado.valor, (valor: string) => setEstado({ pedida, valor })] as const
}

export function useCentral() {
  const { ator } = useAuth()
  const { empresasVisiveis, empresaSelecionada } = useEmpresa()
  const [endereco, trocarEndereco] = useParametrosDaUrl()
  const hoje = useHoje()
  const fichas = useCollection('empresas')
  const configs = useCollection<ConfigDoEsocial>(COLECOES_DO_ESOCIAL.config)
  const emAberto = useCollection<EventoEsocial>(
    COLECOES_DO_ESOCIAL.eventos,
    onde('situacao', 'in', [...SITUACOES_EM_ABERTO]),
  )
  const porGerar = useCollection('esocial_por_gerar')
  const pessoa = useDoc('funcionarios', endereco.get('pessoa'))
  // The address comes first, then the company of the person in the address, then the session's
  // selection. The person's document may arrive after the first render; pedida changes at that
  // moment and useEscolha adopts the new company.
  const [empresaId, setEmpresaId] = useEscolha(endereco.get('empresa') || pessoa.data?.empresaId || empresaSelecionada)
  const [mes, setMes] = useEscolha(endereco.get('competencia'))
  // O evento aberto é deste lugar: um atalho que leva a outro o fecha, e um filtro que se guarda no endereço, não.
  const { key } = useLocation()
  // Any navigation other than a replacement counts as arriving at another place. escolher and
  // abrirAba navigate with replace, so they do not move lugar.
  const veioDeFora = useNavigationType() !== 'REPLACE'
  const [lugar, setLugar] = useState(key)
  if (veioDeFora && key !== lugar) setLugar(key)
  const [aberto, setAberto] = useState<{ id: string; lugar: string } | null>(null)

  // The order is that of empresasVisiveis, and a visible company whose ficha was not found is
  // dropped instead of leaving a hole.
  const empresas = useMemo(
    () => empresasVisiveis.flatMap(({ id }) => fichas.data.find(ficha => ficha.id === id) ?? []),
    [fichas.data, empresasVisiveis],
  )
  const ambienteDe = (id: string) => ambienteDoEsocial(configs.data.find(config => config.id === id))
  const nomeDaEmpresa = (id: string) => fichas.data.find(ficha => ficha.id === id)?.nome ?? id
  const carregando = fichas.carregando || configs.carregando || emAberto.carregando || porGerar.carregando
  // Preference goes to the chosen company, then to the first one with eSocial switched on, then to
  // the first visible. Waiting for the reads matters because the fallback is stored as the choice
  // right below, and with configs still missing the wrong company could be fixed there.
  const empresa = carregando
    ? undefined
    : (empresas.find(({ id }) => id === empresaId) ??
      empresas.find(({ id }) => ambienteDe(id) !== 'desligado') ??
      empresas[0])
  // Ligar ou desligar uma empresa não pode trocar a que está na tela.
  if (empresa && !empresaId) setEmpresaId(empresa.id)
  // Companies are compared but not environments; while no company is set, no event with an
  // empresaId matches.
  const abertos = useMemo(() => emAberto.data.filter(e => e.empresaId === empresa?.id), [emAberto.data, empresa?.id])
  const situacao = useConsultaComRetentativa(empresa?.id)
  const { pedir, confirmar, janela } = useAcoesDoEsocial(nomeDaEmpresa)

  // Undefined while loading and also when no visible company has a ficha, so whoever uses it must
  // handle both. The sort of porGerar works in place, but on the new array made by filter, leaving
  // the read's data untouched.
  const central: Central | undefined = empresa && {
    empresa,
    empresas,
    ambienteDe,
    nomeDaEmpresa,
    abertos,
    situacao,
    pedir,
    confirmar,
    ambiente: ambienteDe(empresa.id),
    competencia: ehMes(mes) ? mes : hoje.slice(0, 7),
    abertosDeTodas: emAberto.data,
    porGerar: porGerar.data
      .filter(um => um.empresaId === empresa.id && um.ambiente === ambienteDe(empresa.id))
      .sort((a, b) => compararTexto(a.rotulo, b.rotulo)),
    podeAgir: !!ator && cuidaDoEsocial(ator),
    // The state is set before the address changes. For another company only aba and empresa are
    // passed on, and the month survives because useEscolha ignores an empty request. For the same
    // company the address is left alone and only the month may change.
    escolher(id, competencia) {
      setEmpresaId(id)
      if (competencia) setMes(competencia)
      const aba = endereco.get('aba')
      if (id !== empresa.id) trocarEndereco({ ...(aba && { aba }), empresa: id }, { replace: true })
    },
    // The event is stored with the place where it was opened; eventoId below is null while the two
    // places differ, without clearing the state.
    abrirEvento: ({ id }) => setAberto({ id, lugar }),
    abrirAba: (aba, parametros) =>
      trocarEndereco(
        atuais => {
          // Na mesma aba ficam os filtros, e sai o registro que estava aberto.
          const { pessoa: _, rubrica: __, ...filtros } = Object.fromEntries(atuais)
          // On the same tab the current filters stay; on another tab they are dropped. parametros
          // comes last, so it can override a filter or the company: opening the current tab with a
          // new pessoa replaces the one removed above.
          return { ...(filtros.aba === aba && filtros), aba, empresa: empresa.id, ...parametros }
        },
        { replace: true },
      ),
  }
  const erro = fichas.erro ?? configs.erro ?? emAberto.erro ?? porGerar.erro
  return {
    central,
    carregando,
    erro,
    aba: endereco.get('aba'),
    janela,
    eventoId: aberto?.lugar === lugar ? aberto.id : null,
    fecharEvento: () => setAberto(null),
  }
}
