/*
 * Lets the user complete a client's fiscal address without leaving the nota. The form starts from
 * what the client already has, a CEP lookup fills the gaps, and saving writes to the client
 * record. Two questions are kept apart throughout: whether the address is fully written, which is
 * enough to save, and whether the nota can use it, which also depends on the municípios of the
 * fiscal configuration. The second one decides the message after saving.
 */
import { MapPin } from 'lucide-react'
import { useState } from 'react'
import type { Cliente } from '@/cadastro/tipos'
import { buscarCep } from '@/data/endereco/endereco'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { soDigitos } from '@/data/texto/basico'
import { mascaraDeCep } from '@/data/texto/cep'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ligarAoFormulario } from '@/data/ui/formulario/ligarAoFormulario'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Botao } from '@/data/ui/pagina/Botao'
import { municipioPorNome } from '../fiscal/municipios'
import type { ServicosFiscais } from '../fiscal/tipos'
import { enderecoDoTomador, enderecoEscrito } from './enderecoDoTomador'

/**
 * Gives every field a string to start from, so a client with a partial address or none still
 * yields a full form.
 */
const VAZIO = { cep: '', numero: '', logradouro: '', complemento: '', bairro: '', cidade: '', uf: '' }
/**
 * The order of the keys is the order of the fields on screen; CEP and UF are apart because they
 * need a mask and a length limit.
 */
const CAMPOS = { numero: 'Número', logradouro: 'Rua', complemento: 'Complemento', bairro: 'Bairro', cidade: 'Cidade' }

export function EnderecoDoTomador({ cliente, config }: { cliente: Cliente; config: ServicosFiscais }) {
  const rascunho = useRascunho(() => ({ ...VAZIO, ...cliente.enderecoFiscal }))
  const { form, mudar } = rascunho
  const [procurando, setProcurando] = useState(false)
  const { gravar, gravando } = useGravacao()
  const notificar = useToast()
  // O código guardado é o da cidade antiga, e valeria mais que a digitada.
  const municipioIbge = municipioPorNome(config, form.cidade, form.uf)?.ibge ?? ''
  // This is the object that is both checked and saved, so what enables the button is exactly what
  // gets written. A UF typed as "sp" becomes "SP".
  const enderecoFiscal = { ...form, uf: form.uf.trim().toUpperCase(), municipioIbge }
  const serveANota = !!enderecoDoTomador({ enderecoFiscal }, config)
  // An address the nota can use counts as complete; so does one that is merely written, even if
  // its city is missing from the table.
  const completo = serveANota || enderecoEscrito({ enderecoFiscal })

  // Runs when the CEP field loses focus. Anything other than 8 digits is ignored without a
  // message, since the user may not have finished.
  async function procurar() {
    if (soDigitos(form.cep).length !== 8) return
    setProcurando(true)
    // A failed request and an unknown CEP both end as null and get the same advice to fill in by
    // hand; the catch also ensures that procurando is switched off.
    const achado = await buscarCep(soDigitos(form.cep)).catch(() => null)
    setProcurando(false)
    if (!achado) return notificar('Não achei este CEP — preencha à mão.', 'error')
    // Works on the form as it is when the answer arrives, and fills only empty fields. A street
    // typed during the lookup is kept, while an empty bairro takes the one found.
    mudar(antes => ({
      ...antes,
      logradouro: antes.logradouro || achado.logradouro || '',
      bairro: antes.bairro || achado.bairro || '',
      cidade: antes.cidade || achado.localidade || '',
      uf: antes.uf || achado.uf || '',
    }))
  }

  // The text returned is the success message. The last saved draft goes along as the earlier
  // version of the edit.
  async function gravarEndereco() {
    await gravarEdicao('clientes', cliente.id, { enderecoFiscal: rascunho.salvo }, { enderecoFiscal })
    return serveANota
      ? 'Endereço do cliente gravado — a nota já usa.'
      : `Endereço do cliente gravado. Para a nota o usar, acrescente ${form.cidade.trim()} em Configuração fiscal → Municípios.`
  }

  return (
    <div className="space-y-3 rounded-lg bg-slate-50 p-3">
      <div className="text-sm">
        <p className="flex items-center gap-1.5 font-semibold">
          <MapPin size={16} className="shrink-0" /> Endereço de {cliente.nome}
        </p>
        <p className="text-slate-600">Falta no cadastro. Preencha aqui — grava no cliente.</p>
      </div>
      <GradeDoFormulario minimo="8rem">
        <CampoForm label="CEP">
          <CampoTexto inputMode="numeric" {...ligarAoFormulario(rascunho, 'cep', mascaraDeCep)} onBlur={procurar} />
        </CampoForm>
        {(Object.keys(CAMPOS) as (keyof typeof CAMPOS)[]).map(campo => (
          <CampoForm key={campo} label={CAMPOS[campo]}>
            <CampoTexto {...ligarAoFormulario(rascunho, campo)} />
          </CampoForm>
        ))}
        <CampoForm label="UF">
          <CampoTexto maxLength={2} {...ligarAoFormulario(rascunho, 'uf')} />
        </CampoForm>
      </GradeDoFormulario>
      {!completo && (
        <p className="text-xs text-slate-600">
          Faltam CEP, rua, número, bairro e uma cidade que esteja na tabela fiscal.
        </p>
      )}
      <Botao
        variante="secundario"
        disabled={!completo || gravando}
        onClick={() => gravar(gravarEndereco, 'gravar o endereço do cliente')}
      >
        Gravar endereço
      </Botao>
      {procurando && (
        <span role="status" className="ml-3 text-xs text-slate-600">
          Procurando o CEP…
        </span>
      )}
    </div>
  )
}
