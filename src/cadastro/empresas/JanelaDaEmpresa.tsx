import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { RodapeDoFormulario } from '@/data/ui/formulario/RodapeDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { confirmarSaidaSemSalvar } from '@/data/ui/janelas/sairSemSalvar'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import type { Empresa } from '../tipos'
import { ConvencoesDaEmpresa } from './ConvencoesDaEmpresa'
import { podeMexerNasEmpresas } from './direitos'
import { abrirEsocialDaEmpresa } from './esocialDaEmpresa'
import { FaltasDaEmpresa } from './FaltasDaEmpresa'
import { abrirEmpresaParaEditar, type RecusaDoFormulario } from './formularioDaEmpresa'
import { irParaSecao } from './irParaSecao'
import { faltasDaEmpresa } from './prontidao'
import { SecaoDoEsocial } from './SecaoDoEsocial'
import { salvarEmpresa, salvarEsocialDaEmpresa } from './salvarEmpresa'
import { SecaoDaIdentificacao, SecaoDaTributacao, SecaoDoRecebimento } from './secoesDaEmpresa'

// A seção do que falta só existe depois de a empresa ser gravada.
const ESPERA_DA_SECAO_MS = 80

interface PropsDaJanela {
  /** Nula para cadastrar uma nova. */
  empresa: Empresa | null
  empresas: readonly Empresa[]
  aoFechar: () => void
}

export function JanelaDaEmpresa({ empresa, empresas, aoFechar }: PropsDaJanela) {
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  const notify = useToast()
  const [aberta, setAberta] = useState(empresa)
  const [salvando, setSalvando] = useState(false)
  const ficha = useRascunho(() => abrirEmpresaParaEditar(empresa ?? {}))
  const esocial = useRascunho(() => abrirEsocialDaEmpresa(empresa ?? {}))

  // A lista ao vivo traz o que outra pessoa, ou outra seção, acabou de gravar.
  const guardada = aberta && (empresas.find(({ id }) => id === aberta.id) ?? aberta)
  const comEsocial = podeAbrir(role, 'esocial', permissoes, isSuperAdmin)
  const podeSalvar = podeMexerNasEmpresas(ator, guardada ? 'editar' : 'inserir')
  const faltas = guardada ? faltasDaEmpresa(guardada) : []
  const alterada = ficha.alterado || esocial.alterado

  function mostrarRecusa({ mensagem, secao, campo }: RecusaDoFormulario) {
    notify(mensagem, 'error')
    if (secao) irParaSecao(secao, campo)
  }

  async function salvar() {
    setSalvando(true)
    const resposta = await salvarEmpresa(ficha.form, ficha.salvo, guardada, empresas)
    setSalvando(false)
    if (!resposta.ok) return mostrarRecusa(resposta)
    ficha.marcarSalvo()
    if (guardada) {
      notify('Empresa atualizada!')
      if (!esocial.alterado || (await confirmarSaidaSemSalvar())) aoFechar()
      return
    }
    setAberta(resposta.empresa)
    notify('Empresa cadastrada! Veja o que falta para usar.')
    setTimeout(() => irParaSecao('falta'), ESPERA_DA_SECAO_MS)
  }

  async function salvarEsocial(daEmpresa: Empresa) {
    setSalvando(true)
    const recusa = await salvarEsocialDaEmpresa(esocial.form, esocial.salvo, daEmpresa)
    setSalvando(false)
    if (recusa) return mostrarRecusa(recusa)
    esocial.marcarSalvo()
    notify(
      'Dados do eSocial da empresa salvos. Se o S-1000 já foi aceito, a mudança vira uma alteração na Central do eSocial.',
    )
  }

  const impedeEm = (secao: string) =>
    faltas.some(({ gravidade, onde }) => gravidade === 'impede' && onde.tipo === 'secao' && onde.id === secao)
  const secoes = [
    { id: 'identificacao', titulo: 'Identificação' },
    { id: 'recebimento', titulo: 'Recebimento' },
    { id: 'tributacao', titulo: 'Tributação e encargos' },
    ...(comEsocial ? [{ id: 'esocial', titulo: 'eSocial' }] : []),
    { id: 'convencoes', titulo: 'Sindicatos e convenções' },
    ...(guardada ? [{ id: 'falta', titulo: 'O que falta' }] : []),
  ].map(secao => ({ ...secao, alerta: impedeEm(secao.id) }))
  const daFicha = { form: ficha.form, mudar: ficha.mudar, guardada }

  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterada}
      salvando={salvando}
      tipo="Empresa do grupo"
      titulo={guardada?.nome ?? 'Nova empresa'}
      secoes={secoes}
      rodape={
        <RodapeDoFormulario
          salvando={salvando}
          podeSalvar={podeSalvar}
          rotulo={guardada ? 'Salvar' : 'Cadastrar empresa'}
          aoSalvar={() => void salvar()}
        />
      }
    >
      <SecaoDaIdentificacao {...daFicha} />
      <SecaoDoRecebimento {...daFicha} />
      <SecaoDaTributacao {...daFicha} />
      {comEsocial && (
        <SecaoDoEsocial
          form={esocial.form}
          mudar={mudanca => esocial.mudar(antes => ({ ...antes, ...mudanca }))}
          guardada={guardada}
          outrasEmpresas={empresas.filter(({ id }) => id !== guardada?.id)}
          alterado={esocial.alterado}
          salvando={salvando}
          aoSalvar={() => guardada && void salvarEsocial(guardada)}
        />
      )}
      <ConvencoesDaEmpresa empresaId={guardada?.id ?? null} />
      {guardada && <FaltasDaEmpresa faltas={faltas} comEsocial={comEsocial} />}
    </FormularioEmJanela>
  )
}
