/*
 * Shows one person's absences grouped into periods, with the use of the legal limits and the days
 * the company pays, and opens the window that registers a new one. The absences come ready from
 * the caller; health data, INSS leaves and vacations are read here and joined to each period by
 * `grupoId`. What the person may see depends on health access, and the register button on the
 * 'inserir' right. Deleting goes through `excluirLancamento`, and its outcome comes back as a
 * toast.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { acidenteQueComecaEm } from './acidentesDeTrabalho'
import { agruparAusencias, type PeriodoDeAusencia } from './agruparAusencias'
import { DiasDaEmpresa } from './DiasDaEmpresa'
import { excluirLancamento } from './excluirLancamento'
import { JanelaDaAusencia } from './JanelaDaAusencia'
import { jaAbonadas } from './jaAbonadas'
import { LinhaDoPeriodo } from './LinhaDoPeriodo'
import { usoDosLimitesLegais } from './limitesLegais'
import { useLeSaude, useSaudeDaPessoa } from './saudeDaAusencia'
import { useAcidentes } from './useAcidentes'
import type { AusenciasDaPessoa } from './useLancamento'

export function AusenciasTab({ paraRegistrar = false, ...pessoa }: AusenciasDaPessoa & { paraRegistrar?: boolean }) {
  // `pessoa` keeps every prop but `paraRegistrar`, and goes whole to the registration window
  // further down.
  const { funcionarioId, ausencias, quemPaga } = pessoa
  const notify = useToast()
  const { ator } = useAuth()
  const leSaude = useLeSaude()
  const saude = useSaudeDaPessoa(funcionarioId)
  // React wants the same hooks on every render, so whoever lacks health access gets `semColecao`
  // in place of a skipped call.
  const zerados = useCollection(leSaude ? 'escalas_zeradas' : semColecao, onde('funcionarioId', '==', funcionarioId))
  const ferias = useCollection(leSaude ? 'ferias' : semColecao, onde('funcionarioId', '==', funcionarioId))
  // Evaluated on the first render only: a later change of `paraRegistrar` does not open the
  // window, and closing it is not undone by the next render.
  const [registrando, setRegistrando] = useState(() => paraRegistrar && !!ator && atorPode(ator, 'inserir'))
  const periodos = useMemo(() => agruparAusencias(ausencias), [ausencias])
  const abonadas = useMemo(() => jaAbonadas(ausencias), [ausencias])
  // Groups without a `cid` drop out through the empty list, and the set joins repeats: J11, J11
  // and a blank leave just J11.
  const cids = useMemo(() => new Set([...saude.porGrupo.values()].flatMap(({ cid }) => cid ?? [])), [saude.porGrupo])
  const acidentes = useAcidentes(ausencias, { funcionarioId })
  // Either failure hides the company's days, because a count made without the leaves or without
  // the vacations would look right and be wrong. If both fail, the first is the one shown.
  const erroDosDias = zerados.erro ?? ferias.erro
  // Worked out on each render, not memoised, since it also depends on today and a kept result
  // would outlive midnight.
  const usos = usoDosLimitesLegais(ausencias, hoje())

  async function excluir(periodo: PeriodoDeAusencia) {
    try {
      // The last argument tells whether the group has a health record. A false result shows no
      // message, as nothing is to be announced as deleted.
      if (await excluirLancamento(periodo, quemPaga, saude.porGrupo.has(periodo.grupoId)))
        notify('Ausência excluída. O motivo ficou na trilha de auditoria.')
    } catch (erro) {
      // Caught here because the row only calls `aoExcluir`: the person learns of the failure, and
      // the promise does not end rejected.
      notify(mensagemDeErro(erro, 'excluir a ausência'), 'error')
    }
  }

  // Each row finds its `abonadas` entry by the first item of the period, so the groups must come
  // with at least one item. The company's days wait for both reads to finish, while the list of
  // periods appears without waiting for them.
  return (
    <SecaoDoFormulario
      id="ausencias"
      titulo="Ausências"
      descricao="Atestados, licenças, faltas e suspensões. O que se lança aqui vale no ponto, na folha e nos vales."
      acoes={
        ator && atorPode(ator, 'inserir') && <Botao onClick={() => setRegistrando(true)}>Registrar ausência</Botao>
      }
    >
      {saude.erro && <Aviso>{mensagemDeErro(saude.erro, 'ler os dados de saúde')}</Aviso>}
      {erroDosDias && <Aviso>{mensagemDeErro(erroDosDias, 'ler os afastamentos pelo INSS')}</Aviso>}
      {leSaude && !zerados.carregando && !ferias.carregando && !erroDosDias && (
        <DiasDaEmpresa ausencias={ausencias} periodos={zerados.data} ferias={ferias.data} hoje={hoje()} />
      )}
      {usos.length > 0 && (
        <ul aria-label="Uso do que a lei garante" className="flex flex-wrap gap-2">
          {usos.map(({ motivo, rotulo, texto, baseLegal, esgotado }) => (
            <li key={motivo}>
              <Selo quebra tom={esgotado ? 'atencao' : 'neutro'} title={baseLegal}>
                {rotulo}: {texto}
              </Selo>
            </li>
          ))}
        </ul>
      )}
      {periodos.length ? (
        <ul aria-label="Ausências lançadas" className="divide-y divide-slate-200 border-t border-slate-200">
          {periodos.map(periodo => (
            <LinhaDoPeriodo
              key={periodo.grupoId}
              periodo={periodo}
              saude={saude.porGrupo.get(periodo.grupoId)}
              jaAbonadaPor={abonadas.get(periodo.itens[0]!.id)}
              acidente={acidenteQueComecaEm(acidentes, periodo.grupoId)}
              aoExcluir={() => excluir(periodo)}
            />
          ))}
        </ul>
      ) : (
        <NotaDoFormulario>Nenhuma ausência lançada.</NotaDoFormulario>
      )}
      {registrando && (
        <JanelaDaAusencia
          {...pessoa}
          periodos={zerados.data}
          ferias={ferias.data}
          cidsDaPessoa={cids}
          aoFechar={() => setRegistrando(false)}
        />
      )}
    </SecaoDoFormulario>
  )
}
